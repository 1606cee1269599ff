/*
 * Gets the vault's root by the device key or by a passkey, as the profile says, and opens a
 * session with it. Both ways hand the root over to `unlock`, which passes it to the session, or
 * wipes it if a lock came in the meantime.
 */
import { KovraFault } from '#passwords/core/KovraFault.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { openDeviceSlot } from '#passwords/core/slots/deviceSlot.ts'
import { findPasskeyRoot, openPasskeySlot, passkeyBucket } from '#passwords/core/slots/passkeySlot.ts'
import type { Device } from '#passwords/session/Device.ts'
import { DeviceKeyMissing } from '#passwords/session/errors.ts'
import type { KovraProfile } from '#passwords/session/profile.ts'
import { LOCKED_WHILE_OPENING, type Sessions } from '#passwords/session/Sessions.ts'

import { passkeySlotFor, passkeysOf, withOutputs } from './everydayUnlock.ts'

/** Opens the vault of this device's profile. With a slot in the profile it needs no network. */
export async function unlock(device: Device, sessions: Sessions, pin: string | undefined): Promise<void> {
  const { profile } = device
  if (!profile) throw new KovraFault('noVault', "there's no vault on this device yet")
  if (sessions.current) return
  // Taken before the first wait, so a lock during the prompt or a chain search is noticed.
  const wasLocked = sessions.watchLock()
  await device.assertProfileCurrent()
  const root = await (profile.unlock === 'device'
    ? byDeviceKey(device, profile, pin)
    : byPasskey(device, profile))
  if (wasLocked()) {
    wipe(root)
    throw new KovraFault('lockedOpening', LOCKED_WHILE_OPENING)
  }
  // Only the opening is awaited; the sync runs on after `unlock` has returned.
  void (await sessions.open({ root, vault: profile.vault })).sync()
}

async function byDeviceKey(
  device: Device,
  profile: KovraProfile,
  pin: string | undefined,
): Promise<Uint8Array> {
  const seed = await device.platform.deviceKey.load(pin)
  if (!seed) throw new DeviceKeyMissing(profile.recovery)
  const content = openDeviceSlot(hexToBytes(profile.deviceSlot ?? ''), seed)
  wipe(seed)
  // Opening isn't enough: a slot for vault 1 under a profile for vault 0 has its root wiped and is
  // refused.
  if (content?.vault === profile.vault) return content.root
  wipe(content?.root)
  throw new KovraFault(
    'otherDeviceKey',
    "this device's key doesn't open the vault saved here. Recover it with your Recovery Kit",
  )
}

function byPasskey(device: Device, profile: KovraProfile): Promise<Uint8Array> {
  const { vault, passkeys } = profile
  // A single passkey can be named in the prompt. With none or several no id is passed, and the
  // answer shows which was used.
  const hint = passkeys.length === 1 ? passkeys[0]?.id : undefined
  const asking = passkeysOf(device.platform).evaluate(hint === undefined ? undefined : hexToBytes(hint))
  return withOutputs(asking, async (outputs) => {
    const known = passkeys.find(({ id }) => id === bytesToHex(outputs.credentialId))
    const stored =
      known && openPasskeySlot(hexToBytes(known.slot), passkeyBucket(outputs.locate, vault), outputs)
    // The chain is searched for an unknown passkey, and also for a known one whose stored slot
    // doesn't open.
    const root = stored?.root ?? (await findPasskeyRoot(device.readChain(), vault, outputs))
    if (!root)
      throw new KovraFault(
        'passkeyOther',
        "that passkey doesn't open this vault. Try another passkey, or recover with your Recovery Kit",
      )
    if (!known) {
      // Keeps the slot but drops the post, since the root was just found on the chain with this
      // passkey.
      profile.passkeys = [...passkeys, passkeySlotFor({ root, vault }, outputs, device.now()).passkey]
      // Only saves the next unlock a search of the chain.
      await device.saveProfile().catch(() => undefined)
    }
    return root
  })
}
