import { KovraFault } from '#passwords/core/KovraFault.ts'
import { randomBytes } from '@noble/hashes/utils.js'

import { newRecoveryPhrase } from '#keyring/core/recoveryPhrase.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { vaultIdOf } from '#passwords/core/keys/vaultKeys.ts'
import { type InitialSlots, createInitialSlots } from '#passwords/core/slots/createInitialSlots.ts'
import { devicePublicKeys, newDeviceSeed } from '#passwords/core/slots/deviceSlot.ts'
import { credentialIdHash } from '#passwords/core/slots/passkeySlot.ts'
import { encodeRecoveryKit, kitFileName, kitFileText } from '#passwords/core/slots/recoveryKit.ts'
import { PHRASE_WORDS, seedKeyFromPhrase } from '#passwords/core/slots/recoverySeedKey.ts'
import { kitPublicKey, newKitSeed } from '#passwords/core/slots/recoverySlot.ts'
import type { Device } from '#passwords/session/Device.ts'
import type { PasskeyOutputs } from '#passwords/session/KovraPlatform.ts'
import type { SetupView, UnlockMethod } from '#passwords/session/KovraState.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'
import { newProfile, pendingSlot } from '#passwords/session/profile.ts'
import type { Sessions } from '#passwords/session/Sessions.ts'

import { checkUnlockChoice, createPasskey } from './everydayUnlock.ts'

export interface SetupChoice {
  readonly unlock: UnlockMethod
  readonly pin?: string | undefined
  /** The platform's wallet by default, where it has one. */
  readonly secondFactor?: 'phrase' | 'wallet' | undefined
}

interface SetupDraft {
  view: SetupView
  readonly setup: InitialSlots
  readonly passkeyId: string | undefined
  readonly deviceSeed: Uint8Array | undefined
  readonly pin: string | undefined
  completing?: Promise<{ recoveryLive: boolean }> | undefined
  lockRequested?: boolean
}

const SAVED_BUT_LOCKED =
  "Kovra locked as your vault was being saved. It's saved on this device: unlock it to carry on."

/** A new vault lives only in memory until the person has its two recovery parts. */
export class VaultSetup {
  readonly #device: Device
  readonly #sessions: Sessions
  #draft: SetupDraft | undefined

  constructor(device: Device, sessions: Sessions) {
    this.#device = device
    this.#sessions = sessions
  }

  async begin({ unlock, pin, secondFactor }: SetupChoice): Promise<SetupView> {
    const { platform } = this.#device
    this.cancel()
    const wasLocked = this.#sessions.watchLock()
    checkUnlockChoice(platform, unlock, pin)
    await this.#device.assertProfileCurrent()
    const wallet = secondFactor === 'phrase' ? undefined : platform.wallet
    const phrase = wallet ? '' : newRecoveryPhrase(PHRASE_WORDS, randomBytes)
    const seedKey = wallet ? await wallet.recoverySeedKey(0) : seedKeyFromPhrase(phrase)
    let outputs: PasskeyOutputs | undefined
    try {
      if (unlock === 'passkey') outputs = await createPasskey(platform)
      if (wasLocked() || this.#draft?.completing)
        throw new KovraFault(
          'lockedSetup',
          'Kovra locked before setup finished. Nothing was saved: start again',
        )
      const { kitCode, ...keys } = newVault(seedKey, outputs)
      const vaultId = bytesToHex(vaultIdOf(keys.setup.root))
      const view: SetupView = {
        vault: keys.setup.vault,
        vaultId,
        unlock,
        kitCode,
        kitFileName: kitFileName(vaultId),
        kitSaved: false,
        words: wallet ? null : phrase.split(' '),
        confirmIndex: Number(fromBigEndian(randomBytes(4))) % PHRASE_WORDS,
        phraseConfirmed: wallet !== undefined,
        walletLabel: wallet?.label ?? null,
        hasOther: false,
      }
      const draft = { ...keys, view, pin }
      this.#keep(draft)
      void this.#lookForOther(draft)
      return view
    } finally {
      wipe(seedKey, outputs?.wrap, outputs?.locate)
    }
  }

  update(change: Partial<SetupView>): void {
    if (!this.#draft) return
    this.#draft.view = { ...this.#draft.view, ...change }
    this.#device.set({ draft: this.#draft.view })
    if (change.kitSaved) void this.#device.noteEarlyKit(true)
  }

  async saveKit(): Promise<boolean> {
    const draft = this.#need()
    const { kitFileName: name, kitCode, vaultId, words } = draft.view
    // The file is there before the person has found it.
    void this.#device.noteEarlyKit(true)
    const isSaved = await this.#device.platform.saveFile(
      name,
      kitFileText(kitCode, vaultId, words ? 'phrase' : 'wallet', localizeKovraText),
    )
    // The file of an abandoned draft is not the kit of the next one.
    if (isSaved && this.#draft === draft) this.update({ kitSaved: true })
    return isSaved
  }

  confirmWord(typed: string): boolean {
    if (!this.#draft) return false
    const { words, confirmIndex } = this.#draft.view
    const isRight = !words || words[confirmIndex] === typed.trim().toLowerCase()
    if (isRight) this.update({ phraseConfirmed: true })
    return isRight
  }

  /** Where one wallet's vaults can be recovered is known to nobody else. */
  async #lookForOther(draft: SetupDraft): Promise<void> {
    const [recovery] = draft.setup.posts
    const count =
      recovery &&
      (await this.#device
        .readChain()
        .blockCount(recovery.bucket)
        .catch(() => 0))
    if (count && this.#draft === draft) this.update({ hasOther: true })
  }

  /** While the vault is being saved, the lock is kept back: a vault is never half saved. */
  cancel(): boolean {
    const draft = this.#draft
    if (draft?.completing) draft.lockRequested = true
    if (!draft || draft.completing) return false
    wipe(draft.setup.root)
    this.#drop(draft)
    return true
  }

  async complete(): Promise<{ recoveryLive: boolean }> {
    const draft = this.#need()
    if (!draft.view.kitSaved) throw new KovraFault('saveKit', 'save your Recovery Kit first')
    if (!draft.view.phraseConfirmed)
      throw new KovraFault('typeWord', 'type back the word from your recovery phrase first')
    return (draft.completing ??= this.#complete(draft))
  }

  async #complete(draft: SetupDraft): Promise<{ recoveryLive: boolean }> {
    const device = this.#device
    try {
      await this.#store(draft)
    } catch (error) {
      draft.completing = undefined
      if (draft.lockRequested) this.cancel()
      throw error
    }
    this.#drop(draft)
    const { root, vault } = draft.setup
    if (draft.lockRequested) {
      wipe(root)
      device.set({ phase: 'locked', lockedReason: SAVED_BUT_LOCKED })
      return { recoveryLive: false }
    }
    const session = await this.#sessions.open({ root, vault })
    await session.posting.flushPending()
    const { recoveryLive } = device.state
    if (recoveryLive && !session.closed) await session.write(() => session.ownFolder()).catch(() => undefined)
    void session.sync()
    return { recoveryLive }
  }

  async #store({ view, setup, passkeyId, deviceSeed, pin }: SetupDraft): Promise<void> {
    const device = this.#device
    const { deviceKey } = device.platform
    const [created, pending] = [device.now(), setup.posts.map(pendingSlot)]
    const slot = pending.find(({ kind }) => kind === 'passkey')?.payload
    const profile = newProfile({
      vault: setup.vault,
      created,
      unlock: view.unlock,
      recovery: view.words ? 'phrase' : 'wallet',
      passkeys: passkeyId && slot ? [{ id: passkeyId, slot, added: created }] : [],
      deviceSlot: setup.deviceSlot ? bytesToHex(setup.deviceSlot) : null,
      pending,
    })
    await device.assertProfileCurrent()
    await (deviceSeed ? deviceKey.save(deviceSeed, pin) : deviceKey.clear().catch(() => undefined))
    await device.replaceProfile(profile)
  }

  #need(): SetupDraft {
    if (!this.#draft) throw new KovraFault('noSetup', "there's no vault being set up")
    return this.#draft
  }

  #keep(draft: SetupDraft): void {
    this.cancel()
    this.#draft = draft
    this.#sessions.draft = this
    this.#sessions.restartIdleTimer()
    this.#device.set({ draft: draft.view, lockedReason: null })
  }

  #drop(draft: SetupDraft): void {
    wipe(draft.deviceSeed)
    this.#draft = undefined
    this.#sessions.draft = undefined
    this.#device.set({ draft: null })
  }
}

/** With a device key unless a passkey is given. */
function newVault(seedKey: Uint8Array, outputs: PasskeyOutputs | undefined) {
  const kitSeed = newKitSeed(randomBytes)
  const deviceSeed = outputs ? undefined : newDeviceSeed(randomBytes)
  try {
    const setup = createInitialSlots({
      kitPub: kitPublicKey(kitSeed),
      seedKey,
      passkey: outputs && { prf: outputs, credIdHash: credentialIdHash(outputs.credentialId) },
      devicePub: deviceSeed && devicePublicKeys(deviceSeed),
      rng: randomBytes,
    })
    const passkeyId = outputs && bytesToHex(outputs.credentialId)
    return { setup, deviceSeed, passkeyId, kitCode: encodeRecoveryKit(kitSeed) }
  } catch (error) {
    wipe(deviceSeed)
    throw error
  } finally {
    wipe(kitSeed)
  }
}
