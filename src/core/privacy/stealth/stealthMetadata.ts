// An announcement's metadata as ERC-5564 recommends it: the view tag, a selector, the token, the amount. It is only the
// sender's word; what arrived is what the stealth address holds.

import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { addressBytes } from '#core/privacy/addressBytes.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const METADATA_BYTES = 57
const NATIVE_SELECTOR = 0xeeeeeeee
const NATIVE_ADDRESS = new Uint8Array(20).fill(0xee)
const TRANSFER_SELECTOR = 0xa9059cbb

export function nativeStealthMetadata(viewTag: number, amount: bigint): Uint8Array {
  return new ByteWriter('big').u8(viewTag).u32(NATIVE_SELECTOR).bytes(NATIVE_ADDRESS).u256(amount).done()
}

export function tokenStealthMetadata(viewTag: number, token: string, amount: bigint): Uint8Array {
  return new ByteWriter('big')
    .u8(viewTag)
    .u32(TRANSFER_SELECTOR)
    .bytes(addressBytes(token))
    .u256(amount)
    .done()
}

/** Other wallets may append more; that is ignored. */
export function decodeStealthMetadata(
  metadata: Uint8Array,
): { token: 'native' | Hex; amount: bigint } | null {
  if (metadata.length < METADATA_BYTES) return null
  const reader = new ByteReader(metadata.subarray(1), 'big')
  const [selector, address, amount] = [reader.u32(), reader.bytes(20), reader.u256()]
  if (selector === TRANSFER_SELECTOR) return { token: evmAddress(address), amount }
  return selector === NATIVE_SELECTOR && equalBytes(address, NATIVE_ADDRESS)
    ? { token: 'native', amount }
    : null
}
