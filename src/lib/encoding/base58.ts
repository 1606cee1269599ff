import { base58 } from '@scure/base'

/** The Bitcoin alphabet. */
export function bytesToBase58(bytes: Uint8Array): string {
  return base58.encode(bytes)
}

export function base58ToBytes(text: string): Uint8Array<ArrayBuffer> {
  return base58.decode(text) as Uint8Array<ArrayBuffer>
}
