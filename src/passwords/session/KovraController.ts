import { KovraFault } from '#passwords/core/KovraFault.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { type VaultCard, encodeCard } from '#passwords/core/keys/card.ts'
import type { Entry } from '#passwords/core/records/entry.ts'
import { type EarlierEntry, earlierEntries } from '#passwords/core/records/entryContent.ts'
import type { Rights } from '#passwords/core/sharing/members.ts'
import { type CsvImport, importCsv } from '#passwords/core/tools/importCsv.ts'
import type { KovraVault } from '#passwords/core/vault/KovraVault.ts'
import type { ListedEntry } from '#passwords/core/vault/listEntries.ts'
import type { PendingGrant } from '#passwords/core/vault/VaultState.ts'

import { addPasskey, chooseUnlockMethod } from './access/everydayUnlock.ts'
import { type Recovery, recover, unlockWithExistingPasskey } from './access/recover.ts'
import { unlock } from './access/unlock.ts'
import { type SetupChoice, VaultSetup } from './access/VaultSetup.ts'
import { entryFromCapture } from './autofill/autofillIndex.ts'
import {
  type CardView,
  type GrantSender,
  acceptOffer,
  cardStatus,
  cardView,
  grantSender,
  lookupCard,
  publishForSharing,
} from './cards.ts'
import { Device, type KovraOptions } from './Device.ts'
import { LOCKED } from './errors.ts'
import type { KovraPlatform } from './KovraPlatform.ts'
import type { FolderSummary, KovraState, SetupView, UnlockMethod } from './KovraState.ts'
import { relayHealth } from './posting/createRelayClient.ts'
import { PROFILE_NAME, readProfile } from './profile.ts'
import { type ImportOptions, type ImportResult, runImport } from './runImport.ts'
import { SETUP_STOPPED, Sessions } from './Sessions.ts'

const CLEAR_CLIPBOARD_MS = 30_000
const HOST_LOCKED = 'Kovra locked when this device locked or the app was put away.'

/** The one object through which the screens reach a vault. Show whatever it throws with `kovraErrorText`. */
export class KovraController {
  readonly #device: Device
  readonly #sessions: Sessions
  readonly #setup: VaultSetup
  /** The host's subscriptions, while started. */
  #started: readonly ((() => void) | undefined)[] | undefined
  #stopCaptures: (() => void) | undefined
  #stopImport: AbortController | undefined

  constructor(platform: KovraPlatform, options: KovraOptions = {}) {
    this.#device = new Device(platform, options)
    this.#sessions = new Sessions(this.#device)
    this.#setup = new VaultSetup(this.#device, this.#sessions)
  }

  // Bound, for `useSyncExternalStore`.
  readonly getState = (): KovraState => this.#device.state
  readonly subscribe = (listener: () => void): (() => void) => this.#device.subscribe(listener)

  async start(): Promise<void> {
    if (this.#started) return
    const device = this.#device
    const { storage, onExternalLock } = device.platform
    const started = [
      onExternalLock?.(() => this.lock(HOST_LOCKED)),
      device.subscribe(() => this.#listenForCaptures()),
    ]
    this.#started = started
    const [text, passkeysSupported, hasEarlyKit] = await Promise.all([
      storage.get(PROFILE_NAME).catch(() => undefined),
      this.canUsePasskeys(),
      device.hasEarlyKit(),
    ])
    if (this.#started !== started) return
    device.profile = readProfile(text)
    device.publishProfile()
    if (hasEarlyKit && !device.profile) device.set({ lockedReason: SETUP_STOPPED })
    device.set({ passkeysSupported, phase: this.#sessions.current ? 'unlocked' : device.closedPhase() })
  }

  stop(): void {
    this.lock()
    for (const unsubscribe of this.#started ?? []) unsubscribe?.()
    this.#started = undefined
  }

  // Locking

  lock(reason?: string): void {
    this.#sessions.lock(reason)
  }

  /** Restarts the idle timer. */
  touch(): void {
    this.#sessions.touch()
  }

  /** 0 is never. */
  async setAutoLock(idleMs: number): Promise<void> {
    if (!this.#device.profile) return
    this.#device.profile.autoLockMs = idleMs
    await this.#device.saveProfile()
    this.#sessions.restartIdleTimer()
  }

  // Setup

  beginSetup(choice: SetupChoice): Promise<SetupView> {
    return this.#setup.begin(choice)
  }

  saveKit(): Promise<boolean> {
    return this.#setup.saveKit()
  }

  /** The person printed the kit, or kept it another way. */
  acknowledgeKit(): void {
    this.#setup.update({ kitSaved: true })
  }

  confirmWord(typed: string): boolean {
    return this.#setup.confirmWord(typed)
  }

  cancelSetup(): boolean {
    const isDropped = this.#setup.cancel()
    // The person is told at once.
    if (isDropped) void this.#device.noteEarlyKit(false)
    return isDropped
  }

  completeSetup(): Promise<{ recoveryLive: boolean }> {
    return this.#setup.complete()
  }

  // The ways in

  async canUsePasskeys(): Promise<boolean> {
    return (await this.#device.platform.passkeys?.supported().catch(() => false)) ?? false
  }

  unlock({ pin }: { pin?: string | undefined } = {}): Promise<void> {
    return unlock(this.#device, this.#sessions, pin)
  }

  unlockWithExistingPasskey(vault = 0): Promise<void> {
    return unlockWithExistingPasskey(this.#device, this.#sessions, vault)
  }

  /** Replaces whatever vault the device held. */
  recover(request: Recovery): Promise<void> {
    return recover(this.#device, this.#sessions, request)
  }

  addPasskey(): Promise<void> {
    return addPasskey(this.#device, this.#sessions)
  }

  useUnlockMethod(method: UnlockMethod, { pin }: { pin?: string | undefined } = {}): Promise<void> {
    return chooseUnlockMethod(this.#device, this.#sessions, method, pin)
  }

  /** The vault on chain is untouched. */
  async forgetDevice(): Promise<void> {
    const { deviceKey, android } = this.#device.platform
    await this.#device.assertProfileCurrent()
    this.lock()
    await this.#device.replaceProfile(undefined)
    await Promise.allSettled([deviceKey.clear(), android?.clearAutofillIndex()])
    this.#device.set({ phase: 'welcome', lockedReason: null })
  }

  // Syncing and paying

  /** Never fails: see `syncError`. */
  async sync(): Promise<void> {
    await this.#sessions.current?.sync()
  }

  /** Only what is new: a sync may still have a folder to share. */
  async read(): Promise<void> {
    await this.#sessions.current?.read()
  }

  /** Posts the waiting slots, and answers whether recovery is live. */
  async retryRecovery(): Promise<boolean> {
    await this.#sessions.need().posting.flushPending()
    return this.getState().recoveryLive
  }

  answerSelfPay(pay: boolean): void {
    this.#sessions.current?.posting.answerSelfPay(pay)
  }

  async relayHealth(): Promise<'on' | 'off' | 'unreachable' | 'not-used'> {
    const device = this.#device
    return device.usesRelay() ? relayHealth(device.platform.relayUrl, device.options.fetchFn) : 'not-used'
  }

  // Items and folders

  /** Where a new item goes unless the person chooses. */
  privateFolder(): string | undefined {
    return this.#sessions.current?.privateFolder()
  }

  /** Without a folder it goes into the vault's first private one. `before` is that of `KovraVault.put`. Answers with the id. */
  async saveEntry(
    folder: string | null | undefined,
    entry: Partial<Entry>,
    id?: string,
    before?: Entry,
  ): Promise<string> {
    const session = this.#sessions.need()
    return this.#saving(async () => {
      // A restored device doesn't know its folders before the first sync has ended, and would make another "Personal".
      if (!folder && !session.privateFolder()) await session.read()
      return session.write(async (vault) =>
        vault.put(folder || (await session.ownFolder()), entry, id, before),
      )
    })
  }

  moveEntry(from: string, id: string, to: string, entry: Partial<Entry>, before?: Entry): Promise<string> {
    return this.#saving(() => this.#write((vault) => vault.move(from, id, to, entry, before)))
  }

  deleteEntry(folder: string, id: string): Promise<void> {
    return this.#saving(() => this.#write((vault) => vault.remove(folder, id)))
  }

  /** The folder and the id of the item now: another device may have moved it since. */
  whereIs({
    folder,
    id,
  }: Pick<ListedEntry, 'folder' | 'id'>): Pick<ListedEntry, 'folder' | 'id'> | undefined {
    return this.#sessions.current?.vault.whereIs(folder, id)
  }

  /** The item that a lock or a reload has interrupted, as it was given to `keepTyped`. */
  typed(): string | undefined {
    return this.#sessions.current?.typed
  }

  /** On a full device it isn't. */
  isTypedStored(): boolean {
    return this.#device.isStored('typed')
  }

  /** For the next unlock, until the item is saved or dropped. */
  keepTyped(item: string | undefined): void {
    this.#sessions.current?.keepTyped(item)
  }

  /** The item as it was before, newest first. */
  history(folder: string, id: string): EarlierEntry[] {
    const vault = this.#sessions.current?.vault
    const item = vault?.history(folder, id)
    return item ? earlierEntries(item, vault?.elsewhere(folder, id)) : []
  }

  async createFolder(name: string): Promise<FolderSummary> {
    const id = await this.#write((vault) => vault.createFolder(name))
    const summary = this.getState().folders.find((folder) => folder.id === id)
    if (!summary) throw new KovraFault('locked', LOCKED)
    return summary
  }

  renameFolder(folder: string, name: string): Promise<void> {
    return this.#write((vault) => vault.renameFolder(folder, name))
  }

  /** Fails once where the folder turns out to hold more than the state's `entries` do; they have it then. */
  deleteFolder(folder: string): Promise<void> {
    const shown = this.getState().entries.filter((item) => item.folder === folder)
    const known = new Set(shown.map(({ id }) => id))
    return this.#write((vault) => vault.deleteFolder(folder, known))
  }

  previewImport(text: string): CsvImport {
    return importCsv(text)
  }

  async runImport(
    preview: Pick<CsvImport, 'entries'> & Partial<CsvImport>,
    options: Omit<ImportOptions, 'signal'> = {},
  ): Promise<ImportResult> {
    const session = this.#sessions.need()
    const { signal } = (this.#stopImport = new AbortController())
    const show = (importing: KovraState['importing']) => {
      if (this.#sessions.current === session) this.#device.set({ importing })
    }
    show({ saved: 0, total: preview.entries.length })
    const importing = runImport(session, preview, {
      ...options,
      signal,
      onProgress: (saved, total) => {
        show({ saved, total })
        options.onProgress?.(saved, total)
      },
    })
    return importing.finally(() => show(null))
  }

  /** What is on its way is still saved, and counted. */
  stopImport(): void {
    this.#stopImport?.abort()
  }

  /** Where the screen that would say so is gone. */
  showStoppedImport({ saved, total }: ImportResult): void {
    if (this.#sessions.current) this.#device.set({ stoppedImport: { saved, total } })
  }

  /** The person has read how far the import came. */
  async forgetStoppedImport(): Promise<void> {
    await this.#device.keepImport(null)
  }

  // Sharing

  myCard(): CardView & { cardHex: string } {
    const { card, me } = this.#vault()
    return { ...cardView(card, me), cardHex: bytesToHex(encodeCard(card)) }
  }

  async publishCard(): Promise<void> {
    await this.#write(publishForSharing)
  }

  async isCardPublished(): Promise<boolean> {
    return this.#vault().isCardPublished()
  }

  async cardStatus(): Promise<{ published: boolean; squatted: boolean }> {
    return cardStatus(this.#vault())
  }

  async lookupCard(typed: string): Promise<CardView> {
    return lookupCard(this.#vault(), typed)
  }

  shareFolder(folder: string, card: VaultCard, rights: Rights): Promise<void> {
    return this.#counted('changingMembers', () =>
      this.#write(async (vault) => {
        await publishForSharing(vault)
        await vault.share(folder, card, rights)
      }),
    )
  }

  revokeMember(folder: string, member: string): Promise<void> {
    return this.#counted('changingMembers', async () => {
      await this.#vault().noteRemoval(folder, member)
      await this.#write((vault) => vault.revoke(folder, member))
    })
  }

  async finishRotations(): Promise<void> {
    await this.#counted('changingMembers', () =>
      this.#write((vault) => vault.finishRotations(undefined, true)),
    )
  }

  async grantSender(pending: PendingGrant): Promise<GrantSender> {
    return grantSender(this.#vault(), pending)
  }

  acceptGrant(pending: PendingGrant, card: VaultCard): Promise<void> {
    return this.#write((vault) => acceptOffer(vault, pending, card)).then(() => void this.#syncAfresh())
  }

  /** What that card's owner offers, where others have made offers in their name. */
  offerSignedBy(pending: PendingGrant, card: VaultCard): PendingGrant | undefined {
    return this.#sessions.current?.vault.offerSignedBy(pending, card)
  }

  declineGrant(pending: PendingGrant, card?: VaultCard): void {
    this.#sessions.current?.vault.declineGrant(pending, card)
    this.#sessions.current?.refresh()
  }

  async forgetIgnored(folder: string, writer: string): Promise<void> {
    const session = this.#sessions.current
    session?.vault.forgetIgnored(folder, writer)
    await session?.publish()
  }

  // The host

  /** Answers whether the clipboard is sure to be cleared again. */
  copySecret(text: string): Promise<boolean> {
    return this.#device.platform.copy(text, CLEAR_CLIPBOARD_MS)
  }

  async copyPublic(text: string): Promise<void> {
    await this.#device.platform.copy(text)
  }

  /** Hands the phone the logins that it refused while another autofill service was chosen. */
  renewAutofill(): void {
    this.#sessions.current?.refresh()
  }

  /** The oldest login that Android captured, for the editor. It leaves the queue. */
  takeAutofillSave(): Entry | undefined {
    const session = this.#sessions.current
    const [oldest, ...rest] = session?.captures ?? []
    if (oldest) session?.keepCaptures(rest)
    return oldest && entryFromCapture(oldest)
  }

  /** Only while the vault is open. Until then the phone keeps a captured login, whatever becomes of this screen. */
  #listenForCaptures(): void {
    const { android } = this.#device.platform
    if (this.getState().phase !== 'unlocked') {
      this.#stopCaptures?.()
      this.#stopCaptures = undefined
    } else
      this.#stopCaptures ??= android?.onAutofillSave((save) => {
        const session = this.#sessions.current
        session?.keepCaptures([...session.captures, save])
      })
  }

  /** A sync that is already running doesn't know the folder that was just accepted. */
  async #syncAfresh(): Promise<void> {
    if (this.getState().syncing) await this.read()
    await this.sync()
  }

  #vault(): KovraVault {
    return this.#sessions.need().vault
  }

  #saving<Result>(save: () => Promise<Result>): Promise<Result> {
    return this.#counted('saving', save)
  }

  async #counted<Result>(what: 'saving' | 'changingMembers', change: () => Promise<Result>): Promise<Result> {
    const session = this.#sessions.need()
    const count = (by: number) => {
      // A lock has set it to none.
      if (this.#sessions.current === session) this.#device.set({ [what]: this.getState()[what] + by })
    }
    count(1)
    return change().finally(() => count(-1))
  }

  async #write<Result>(change: (vault: KovraVault) => Promise<Result>): Promise<Result> {
    return this.#sessions.need().write(change)
  }
}
