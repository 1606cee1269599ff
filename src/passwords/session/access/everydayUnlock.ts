// Making the two everyday ways into a vault: a passkey, or a key that the platform keeps on this device.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { randomBytes } from '@noble/hashes/utils.js'

import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { devicePublicKeys, newDeviceSeed, sealDeviceSlot } from '#passwords/core/slots/deviceSlot.ts'
import { credentialIdHash, passkeyBucket, sealPasskeySlot } from '#passwords/core/slots/passkeySlot.ts'
import type { SlotContent } from '#passwords/core/slots/unlockSlot.ts'
import type { Device } from '#passwords/session/Device.ts'
import { LOCKED } from '#passwords/session/errors.ts'
import type { KovraPlatform, PasskeyOutputs } from '#passwords/session/KovraPlatform.ts'
import type { UnlockMethod } from '#passwords/session/KovraState.ts'
import type { PendingSlot, ProfilePasskey } from '#passwords/session/profile.ts'
import type { Sessions } from '#passwords/session/Sessions.ts'

import { pinFault } from './pinFault.ts'

const NO_PASSKEYS = "passkeys aren't available here"

export function passkeysOf({ passkeys }: KovraPlatform): NonNullable<KovraPlatform['passkeys']> {
  if (!passkeys) throw new KovraFault('noPasskeys', NO_PASSKEYS)
  return passkeys
}

/** Before any key is made or any chain is read. */
export function checkUnlockChoice(
  platform: KovraPlatform,
  unlock: UnlockMethod,
  pin: string | undefined,
): void {
  if (unlock === 'passkey' && !platform.passkeys)
    throw new KovraFault('onlyDeviceKey', `${NO_PASSKEYS}; use a device key`)
  const fault = unlock === 'device' && platform.deviceKey.needsPin ? pinFault(pin) : undefined
  if (fault) throw fault
}

export const createPasskey = (platform: KovraPlatform): Promise<PasskeyOutputs> =>
  passkeysOf(platform).create({ userName: 'Kovra vault' })

/** Lends a passkey's outputs, and wipes them afterwards. */
export async function withOutputs<Result>(
  asking: Promise<PasskeyOutputs>,
  work: (outputs: PasskeyOutputs) => Result | Promise<Result>,
): Promise<Result> {
  const outputs = await asking
  try {
    return await work(outputs)
  } finally {
    wipe(outputs.wrap, outputs.locate)
  }
}

/** The passkey's slot, as the profile keeps it and as it is posted. */
export function passkeySlotFor(
  secret: SlotContent,
  outputs: PasskeyOutputs,
  added: number,
): { passkey: ProfilePasskey; post: PendingSlot } {
  const slot = bytesToHex(
    sealPasskeySlot(secret, outputs, credentialIdHash(outputs.credentialId), randomBytes),
  )
  return {
    passkey: { id: bytesToHex(outputs.credentialId), slot, added },
    post: { kind: 'passkey', bucket: passkeyBucket(outputs.locate, secret.vault), payload: slot },
  }
}

/** Hands a new device key to the platform, and answers with the slot that it opens. */
export async function enrolDeviceKey(platform: KovraPlatform, secret: SlotContent, pin: string | undefined) {
  const seed = newDeviceSeed(randomBytes)
  try {
    const slot = sealDeviceSlot(secret, devicePublicKeys(seed), randomBytes)
    await platform.deviceKey.save(seed, pin)
    return bytesToHex(slot)
  } finally {
    wipe(seed)
  }
}

export async function addPasskey(device: Device, sessions: Sessions): Promise<void> {
  const session = sessions.need()
  const { profile, platform } = device
  if (!profile) throw new KovraFault('noPasskeys', NO_PASSKEYS)
  const { passkey, post } = await withOutputs(createPasskey(platform), (outputs) => {
    // After a lock during the prompt the root is zeros, and its slot would open nothing.
    if (session.closed) throw new KovraFault('locked', LOCKED)
    return passkeySlotFor(session.secret, outputs, device.now())
  })
  profile.passkeys = [...profile.passkeys, passkey]
  profile.pending = [...profile.pending, post]
  profile.unlock = 'passkey'
  await device.saveProfile()
  await session.posting.flushPending()
}

/** Removes no slot or key: a passkey once added keeps opening the vault. */
export async function chooseUnlockMethod(
  device: Device,
  sessions: Sessions,
  method: UnlockMethod,
  pin: string | undefined,
): Promise<void> {
  const { profile, platform } = device
  if (!profile) return
  if (method === 'passkey' && profile.passkeys.length === 0)
    throw new KovraFault('passkeyFirst', 'add a passkey first')
  if (method === 'device' && !profile.deviceSlot) {
    await device.assertProfileCurrent()
    const { secret } = sessions.need()
    checkUnlockChoice(platform, method, pin)
    profile.deviceSlot = await enrolDeviceKey(platform, secret, pin)
  }
  profile.unlock = method
  await device.saveProfile()
}
