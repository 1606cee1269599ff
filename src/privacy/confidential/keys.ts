// The page needs these secrets to read balances and prove updates. They are handed on as arguments only: never into a
// store, a query's cache, a log or an error's text.

import { offlineKeyOf } from '#app/session/offlineKeys.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import type { GrumpkinPoint } from '#core/privacy/confidential/grumpkin.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import type { ConfidentialOwner } from './ConfidentialVersion.ts'
import { registrationMatches, v2Registration, v3Registration } from './contracts/registrations.ts'

/** Version 1. */
export interface ViewingKey extends GrumpkinPoint {
  readonly viewSecret: bigint
}

export async function confidentialViewKey({ account, keyring }: ConfidentialOwner): Promise<ViewingKey> {
  const { viewSecret, x, y } = await keyring.getConfidentialViewCredentials(account.id)
  return { viewSecret: BigInt(viewSecret), x: BigInt(x), y: BigInt(y) }
}

/** The account's own keys of versions 2 and 3. */
export async function confidentialV2Keys({ account, keyring }: ConfidentialOwner): Promise<ConfidentialKeys> {
  const { secret, tag, kemPublicKey, kemX25519, kemMlkem } = await keyring.getConfidentialV2Credentials(
    account.id,
  )
  return {
    secret: BigInt(secret),
    tag: BigInt(tag),
    kemPublicKey: hexToBytes(kemPublicKey),
    kemSecret: { x25519: hexToBytes(kemX25519), mlkem: hexToBytes(kemMlkem) },
  }
}

/** The account's own, unless an offline key that was unlocked is the one that this version has registered. */
export async function confidentialKeysFor(
  owner: ConfidentialOwner,
  version: 2 | 3 = 3,
): Promise<ConfidentialKeys> {
  const address = owner.account.evmAddress
  const offline = offlineKeyOf(address)
  const registration = offline && (await (version === 3 ? v3Registration : v2Registration)(address))
  return offline && registrationMatches(registration ?? null, offline) ? offline : confidentialV2Keys(owner)
}
