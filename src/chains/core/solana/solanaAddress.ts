import { base58ToBytes } from '#lib/encoding/base58.ts'

/** Any 32 bytes in base58: accounts that programs own have no key, yet can be paid. */
export function isSolanaAddress(text: string): boolean {
  try {
    return base58ToBytes(text).length === 32
  } catch {
    return false
  }
}

/** The 32 bytes of an address. */
export function solanaAddressBytes(address: string): Uint8Array<ArrayBuffer> {
  if (!isSolanaAddress(address)) throw new Error('Invalid Solana address')
  return base58ToBytes(address)
}
