import { attempt } from '#lib/attempt.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'

/** An address of a Cosmos chain, such as "osmo1…" or "dydx1…". One in twelve of them could also be read as 32 bytes in base58. */
const COSMOS = /^[a-z]+1[02-9ac-hj-np-z]{38}$/

/** Any 32 bytes in base58: accounts that programs own have no key, yet can be paid. */
export function isSolanaAddress(text: string): boolean {
  return decode(text) !== undefined
}

export function solanaAddressBytes(address: string): Uint8Array<ArrayBuffer> {
  const bytes = decode(address)
  if (!bytes) throw new Error('Invalid Solana address')
  return bytes
}

function decode(text: string): Uint8Array<ArrayBuffer> | undefined {
  const bytes = COSMOS.test(text) ? undefined : attempt(() => base58ToBytes(text))
  return bytes?.length === 32 ? bytes : undefined
}
