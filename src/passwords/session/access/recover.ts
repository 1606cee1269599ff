// Bringing a vault to this device from the chain. Nothing changes here until a vault has opened.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { attempt } from '#lib/attempt.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { MAX_VAULT_INDEX } from '#passwords/core/constants.ts'
import { isWhole } from '#passwords/core/formats.ts'
import { findPasskeyRoot } from '#passwords/core/slots/passkeySlot.ts'
import { decodeRecoveryKit } from '#passwords/core/slots/recoveryKit.ts'
import { seedKeyFromPhrase, seedKeyFromWalletPhrase } from '#passwords/core/slots/recoverySeedKey.ts'
import { findRecoveryRoot } from '#passwords/core/slots/recoverySlot.ts'
import type { SlotContent } from '#passwords/core/slots/unlockSlot.ts'
import type { Device } from '#passwords/session/Device.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'
import type { UnlockMethod } from '#passwords/session/KovraState.ts'
import { type KovraProfile, newProfile } from '#passwords/session/profile.ts'
import { LOCKED_WHILE_OPENING, type Sessions } from '#passwords/session/Sessions.ts'

import {
  checkUnlockChoice,
  createPasskey,
  enrolDeviceKey,
  passkeySlotFor,
  passkeysOf,
  withOutputs,
} from './everydayUnlock.ts'

/** The second part is one of `walletPhrase`, `useWallet` and `phrase`. */
export interface Recovery {
  readonly kitText: string
  readonly unlock: UnlockMethod
  readonly vault?: number | undefined
  /**
   * Its length and pattern are checked only if `unlock` is 'device' and the platform's key needs a
   * PIN.
   */
  readonly pin?: string | undefined
  readonly phrase?: string | undefined
  readonly walletPhrase?: string | undefined
  /**
   * When true, both phrases are ignored. Otherwise `walletPhrase` wins over `phrase`.
   */
  readonly useWallet?: boolean | undefined
}

/**
 * Checks the cheap things first, then searches the chain for the root, and only then lets `takeUp`
 * replace the profile. The new way in is made inside the callback, so a kit that opens nothing
 * never leads to a passkey prompt or a new device key.
 */
export async function recover(device: Device, sessions: Sessions, request: Recovery): Promise<void> {
  const { unlock, pin, vault = 0 } = request
  if (!isWhole(vault, 0, MAX_VAULT_INDEX))
    throw new KovraFault('vaultNumber', 'the vault number must be 0 or more')
  checkUnlockChoice(device.platform, unlock, pin)
  // Watching starts before the slow search, so that `takeUp` can tell if a lock came during it.
  const wasLocked = sessions.watchLock()

  // Undefined means that the phrase could be read but opened no vault. A phrase that can't be read
  // throws from inside.
  const found = await findRoot(device, request, vault)
  if (!found) {
    const part = request.useWallet || request.walletPhrase !== undefined ? 'wallet' : 'phrase'
    const code = part === 'wallet' ? 'notByWallet' : 'notByPhrase'
    // With a phrase, vault 0 gives 'notByPhrase'. Vault 3 gives 'notByPhraseAndNumber', and the
    // message asks to check the number too.
    const number = vault === 0 ? '' : ' and the vault number'
    // The wallet that is open needn't be the one that the vault was made with.
    const other = part === 'wallet' ? '. If you have another wallet, type in its phrase' : ''
    throw new KovraFault(
      vault === 0 ? code : `${code}AndNumber`,
      `no vault opened with this Recovery Kit and ${part}. Check both${number}${other}. Nothing was changed`,
    )
  }
  const { root, recovery } = found
  await takeUp(device, sessions, { root, vault }, wasLocked, async (secret) => {
    // The idle time is carried over from the profile that is about to be replaced.
    const autoLockMs = device.profile?.autoLockMs ?? null
    const wayIn = await enrol(device, secret, unlock, pin)
    return newProfile({ vault, created: device.now(), unlock, recovery, autoLockMs, ...wayIn })
  })
}

/** A synced passkey finds its vault by itself. The slot that is made here stays on the device. */
export async function unlockWithExistingPasskey(
  device: Device,
  sessions: Sessions,
  vault: number,
): Promise<void> {
  const wasLocked = sessions.watchLock()
  const { root, passkey } = await withOutputs(passkeysOf(device.platform).evaluate(), async (outputs) => {
    const found = await findPasskeyRoot(device.readChain(), vault, outputs)
    // The slot has to be sealed in here, because `withOutputs` wipes the outputs as soon as this
    // callback ends.
    if (found) return { root: found, ...passkeySlotFor({ root: found, vault }, outputs, device.now()) }
    throw new KovraFault(
      'passkeyNoVault',
      'no Kovra vault opened with this passkey. Try the passkey you made the vault with, or recover with your Recovery Kit',
    )
  })
  // A passkey doesn't tell which second part belongs to the Recovery Kit, hence 'unknown'.
  await takeUp(device, sessions, { root, vault }, wasLocked, async () =>
    newProfile({ vault, created: device.now(), unlock: 'passkey', recovery: 'unknown', passkeys: [passkey] }),
  )
}

/** Once the device key is replaced the profile has to follow it, so a later lock only keeps the vault from opening. */
async function takeUp(
  device: Device,
  sessions: Sessions,
  secret: SlotContent,
  wasLocked: () => boolean,
  makeProfile: (secret: SlotContent) => Promise<KovraProfile>,
): Promise<void> {
  try {
    // Both checks must come before `makeProfile`, which may replace or clear the device key. A
    // refusal after that would leave the old profile relying on a key that is gone.
    await device.assertProfileCurrent()
    if (wasLocked()) throw new KovraFault('lockedOpening', LOCKED_WHILE_OPENING)
    const profile = await makeProfile(secret)
    // Read before the lock on the next line, which is this function's own and mustn't count as an
    // interruption. A fresh watch then covers the time that the replacement takes.
    const wasLockedEarlier = wasLocked()
    sessions.lock()
    const wasLockedAgain = sessions.watchLock()
    await device.replaceProfile(profile)
    // By now the new profile is stored, so the vault is on this device but stays locked, and an
    // ordinary unlock can open it.
    if (wasLockedEarlier || wasLockedAgain()) {
      device.set({ phase: 'locked' })
      throw new KovraFault('lockedOpening', LOCKED_WHILE_OPENING)
    }
  } catch (error) {
    // Every failure up to here ends with the root wiped. After the block it is handed to the
    // session.
    wipe(secret.root)
    throw error
  }
  void (await sessions.open(secret)).sync()
}

/**
 * Makes the chosen way in and returns just the profile fields that belong to it. A device key
 * yields a slot for this device alone, while a new passkey also yields a pending post.
 */
async function enrol(device: Device, secret: SlotContent, unlock: UnlockMethod, pin: string | undefined) {
  const { platform } = device
  if (unlock === 'device') return { deviceSlot: await enrolDeviceKey(platform, secret, pin) }
  const { passkey, post } = await withOutputs(createPasskey(platform), (outputs) =>
    passkeySlotFor(secret, outputs, device.now()),
  )
  // Comes after the passkey exists, so a cancelled prompt leaves the old device key in place. A
  // failed clear is ignored, because the new profile opens by passkey.
  await platform.deviceKey.clear().catch(() => undefined)
  return { passkeys: [passkey], pending: [post] }
}

interface SecondPart {
  readonly recovery: 'wallet' | 'phrase'
  readonly seedKey: Uint8Array
}

/**
 * Tries the kit with each candidate key in turn and stops at the first that opens the vault. The
 * result names the kind that worked, which can differ from the kind the person chose.
 */
async function findRoot(
  device: Device,
  request: Recovery,
  vault: number,
): Promise<{ root: Uint8Array; recovery: SecondPart['recovery'] } | undefined> {
  const kitSeed = decodeRecoveryKit(request.kitText)
  // Declared outside the block so that `finally` can reach the keys. If `secondParts` throws, the
  // list is still empty and only the kit's seed is wiped.
  let parts: readonly SecondPart[] = []
  try {
    parts = await secondParts(device.platform, request, vault)
    for (const { recovery, seedKey } of parts) {
      const root = await findRecoveryRoot(device.readChain(), vault, kitSeed, seedKey)
      if (root) return { root, recovery }
    }
    return undefined
  } finally {
    wipe(kitSeed, ...parts.map(({ seedKey }) => seedKey))
  }
}

/** 24 words can be the wallet's or the vault's own, and few remember which: both are tried, the chosen kind first. */
async function secondParts(
  { wallet }: KovraPlatform,
  request: Recovery,
  vault: number,
): Promise<readonly SecondPart[]> {
  if (request.useWallet) {
    if (!wallet) throw new KovraFault('noWallet', 'no ZELVAR wallet is connected here')
    return [{ recovery: 'wallet', seedKey: await wallet.recoverySeedKey(vault) }]
  }
  const { walletPhrase, phrase = '' } = request
  const typed = walletPhrase ?? phrase
  const own = attempt(() => seedKeyFromPhrase(typed))
  // Words typed as a wallet phrase may fail as the vault's own. The list is then empty and only
  // the wallet's key is tried.
  const ofVault = own ? [{ recovery: 'phrase', seedKey: own } as const] : []
  // Words given as the vault's own phrase must be valid as one, so this stops before the wallet
  // reading is tried.
  if (walletPhrase === undefined && !own)
    throw new KovraFault(
      'badPhrase',
      "that isn't a valid 24-word recovery phrase. Check each word and their order",
    )
  // The vault number goes into the wallet's key, but not into the key from the vault's own phrase.
  const seedKey = await seedKeyFromWalletPhrase(typed, vault).catch(() => {
    throw new KovraFault(
      'badWalletPhrase',
      "that isn't a valid ZELVAR wallet phrase. Check each word and their order",
    )
  })
  const ofWallet = { recovery: 'wallet', seedKey } as const
  return walletPhrase === undefined ? [...ofVault, ofWallet] : [ofWallet, ...ofVault]
}
