import { sha512_256 } from '@noble/hashes/sha2.js'
import { wordlist } from '@scure/bip39/wordlists/english.js'

import { fromLittleEndian } from '#lib/bytes/littleEndian.ts'

const WORDS = 24
const BITS = 11n

/** The 25 words under which other Algorand wallets know a classic key; the last one checks the others. */
export function algorandClassicMnemonic(seed: Uint8Array): string {
  if (seed.length !== 32) throw new Error('Algorand seed must be 32 bytes')
  const value = fromLittleEndian(seed)
  const words = Array.from({ length: WORDS }, (_, place) => wordAt(value >> (BITS * BigInt(place))))
  return [...words, wordAt(fromLittleEndian(sha512_256(seed).subarray(0, 2)))].join(' ')
}

function wordAt(value: bigint): string {
  return wordlist[Number(value & 0x7ffn)] ?? ''
}
