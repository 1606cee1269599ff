import { hexToBytes } from '#lib/encoding/hex.ts'

/** The 20 bytes of an EVM address in any case, with or without "0x". */
export function addressBytes(address: string): Uint8Array {
  if (!/^(?:0x)?[0-9a-fA-F]{40}$/.test(address)) throw new Error(`not an address: ${address}`)
  return hexToBytes(address)
}
