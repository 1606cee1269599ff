import { KovraFault } from '#passwords/core/KovraFault.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { listenTo } from '#lib/listenTo.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { isWhole } from '#passwords/core/formats.ts'

import type { KovraPlatform } from './KovraPlatform.ts'
import { type KovraState, NO_OPEN_VAULT } from './KovraState.ts'
import { createBucketClient } from './posting/createBucketClient.ts'
import { type KovraProfile, PROFILE_NAME, isRecoveryLive, readProfile } from './profile.ts'

/** The wallet passes none. */
export interface KovraOptions {
  /** Whether posts go through the relay: yes by default, unless `chain` is given. */
  readonly relay?: boolean
  /** For all reads, and for the posts that don't go through the relay. */
  readonly chain?: BucketClient
  /** For the relay. */
  readonly fetchFn?: Fetch
  /** Two minutes by default; 0 turns the background sync off. */
  readonly syncEveryMs?: number
  readonly now?: () => number
}

const LOCAL_COPY_NAME = 'kovra.cache.v1'
/** How far an import has come, until all of it is saved or the person has read that it isn't. */
const IMPORT_NAME = 'kovra.import.v1'
/** There while the person has the Recovery Kit of a vault that isn't made yet: it opens nothing, and they must know. */
const EARLY_KIT_NAME = 'kovra.kit.v1'
/** What waits for the next unlock, sealed: the item that is being typed, and the logins that Android captured. */
const WAITING_NAMES = { typed: 'kovra.typed.v1', captures: 'kovra.captures.v1' } as const
export type Waiting = keyof typeof WAITING_NAMES

/** What outlasts a lock: the platform, the profile, the sealed local copy, and the state that the screens draw. */
export class Device {
  readonly platform: KovraPlatform
  readonly options: KovraOptions
  readonly now: () => number
  profile: KovraProfile | undefined
  state: KovraState
  readonly #listeners = new Set<() => void>()
  /** In order: what is written at a lock must not land after the deletion that follows it. */
  #writes: Promise<unknown> = Promise.resolve()
  /** As this tab has read or written it last. */
  #localCopy: string | null | undefined
  readonly #waiting: Partial<Record<Waiting, string | null>> = {}
  /** What didn't fit on a full device outlasts at least a lock. */
  #unkept: Partial<Record<Waiting, string>> = {}

  constructor(platform: KovraPlatform, options: KovraOptions) {
    this.platform = platform
    this.options = options
    this.now = options.now ?? (() => Date.now())
    const unstarted = { phase: 'loading', passkeysSupported: false, lockedReason: null, lockSeq: 0 } as const
    this.state = { ...unstarted, ...NO_OPEN_VAULT, ...this.#profileFields(), draft: null }
  }

  subscribe(listener: () => void): () => void {
    return listenTo(this.#listeners, listener)
  }

  set(change: Partial<KovraState>): void {
    this.state = { ...this.state, ...change }
    for (const listener of this.#listeners) listener()
  }

  closedPhase(): 'locked' | 'welcome' {
    return this.profile ? 'locked' : 'welcome'
  }

  readChain(): BucketClient {
    return this.options.chain ?? createBucketClient({ rpcUrl: this.platform.rpcUrl })
  }

  usesRelay(): boolean {
    return this.options.relay ?? !this.options.chain
  }

  publishProfile(): void {
    this.set(this.#profileFields())
  }

  /** Each tab holds the profile that it once read, and must not write over a vault that it has never seen. */
  async assertProfileCurrent(): Promise<void> {
    const stored = readProfile(await this.platform.storage.get(PROFILE_NAME))
    if (stored?.created !== this.profile?.created)
      throw new KovraFault(
        'otherTab',
        'the vault on this device was changed in another tab. Close Kovra and open it again',
      )
  }

  async saveProfile(): Promise<void> {
    await this.#inTurn(async () => {
      if (!this.profile) return
      await this.assertProfileCurrent()
      await this.platform.storage.set(PROFILE_NAME, JSON.stringify(this.profile))
    })
    this.publishProfile()
  }

  /** Another vault, or none, takes the place of this device's. The old profile stays current if that fails. */
  async replaceProfile(profile: KovraProfile | undefined): Promise<void> {
    const { storage } = this.platform
    await this.#inTurn(async () => {
      await storage.del(LOCAL_COPY_NAME)
      await storage.del(IMPORT_NAME)
      await storage.del(EARLY_KIT_NAME)
      for (const name of Object.values(WAITING_NAMES)) await storage.del(name)
      await (profile ? storage.set(PROFILE_NAME, JSON.stringify(profile)) : storage.del(PROFILE_NAME))
      this.profile = profile
      this.#unkept = {}
    })
    this.publishProfile()
  }

  /** A failed read counts as no copy: the next sync rebuilds it. */
  readLocalCopy(): Promise<string | null | undefined> {
    const read = async () => (this.#localCopy = await this.platform.storage.get(LOCAL_COPY_NAME))
    return this.#inTurn(read).catch(() => undefined)
  }

  /** `next` gets what another tab has written since, and answers with nothing where that has to stay. */
  writeLocalCopy(next: (theirs: string | undefined) => string | undefined): Promise<void> {
    return this.#inTurn(async () => {
      await this.assertProfileCurrent()
      const stored = await this.platform.storage.get(LOCAL_COPY_NAME)
      const copy = next(stored && stored !== this.#localCopy ? stored : undefined)
      if (copy === undefined) return
      await this.platform.storage.set(LOCAL_COPY_NAME, copy)
      this.#localCopy = copy
    }).catch(() => undefined)
  }

  readWaiting(what: Waiting): Promise<string | undefined | null> {
    const read = async () => this.#unkept[what] ?? (await this.platform.storage.get(WAITING_NAMES[what]))
    return this.#inTurn(read).catch(() => undefined)
  }

  /** `null` once it was saved or dropped. */
  async keepWaiting(what: Waiting, hex: string | null): Promise<void> {
    const { storage } = this.platform
    const name = WAITING_NAMES[what]
    this.#waiting[what] = hex
    const write = async () => {
      // Whoever types fast would be ahead of the writes, and a reload would take the last letters.
      if (hex !== this.#waiting[what]) return
      await this.assertProfileCurrent()
      delete this.#unkept[what]
      if (hex === null) await storage.del(name)
      else
        await storage.set(name, hex).catch(() => {
          this.#unkept[what] = hex
        })
    }
    await this.#inTurn(write).catch(() => undefined)
  }

  /** Whether it outlasts this page, not only a lock. */
  isStored(what: Waiting): boolean {
    return this.#unkept[what] === undefined
  }

  async readStoppedImport(): Promise<KovraState['stoppedImport']> {
    const text = await this.#inTurn(() => this.platform.storage.get(IMPORT_NAME)).catch(() => undefined)
    const { saved, total, unreadRows } = asRecord(text && attempt((): unknown => JSON.parse(text)))
    if (!isWhole(saved) || !isWhole(total)) return null
    return {
      saved,
      total,
      ...(Array.isArray(unreadRows) && { unreadRows: unreadRows.filter((row) => isWhole(row)) }),
    }
  }

  async keepImport(progress: KovraState['stoppedImport']): Promise<void> {
    const { storage } = this.platform
    if (this.state.stoppedImport) this.set({ stoppedImport: null })
    await this.#inTurn(() =>
      progress ? storage.set(IMPORT_NAME, JSON.stringify(progress)) : storage.del(IMPORT_NAME),
    ).catch(() => undefined)
  }

  async hasEarlyKit(): Promise<boolean> {
    return Boolean(await this.platform.storage.get(EARLY_KIT_NAME).catch(() => undefined))
  }

  async noteEarlyKit(isSaved: boolean): Promise<void> {
    const { storage } = this.platform
    await this.#inTurn(() =>
      isSaved ? storage.set(EARLY_KIT_NAME, 'saved') : storage.del(EARLY_KIT_NAME),
    ).catch(() => undefined)
  }

  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = this.#writes.then(work)
    this.#writes = turn.catch(() => undefined)
    return turn
  }

  #profileFields() {
    const { profile, platform } = this
    return {
      unlockMethod: profile?.unlock ?? null,
      recoveryMode: profile?.recovery ?? null,
      recoveryLive: isRecoveryLive(profile),
      recoveryError: profile?.pendingError ?? null,
      pendingSlots: profile?.pending.length ?? 0,
      autoLockMs: profile?.autoLockMs ?? platform.defaultAutoLockMs,
      passkeyCount: profile?.passkeys.length ?? 0,
      hasDeviceSlot: Boolean(profile?.deviceSlot),
      vaultIndex: profile?.vault ?? 0,
      needsPin: platform.deviceKey.needsPin,
    }
  }
}
