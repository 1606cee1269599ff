import { bech32 } from '@scure/base'

import { concatBytes } from '#lib/bytes/concatBytes.ts'

const LETTERS = 'qpzry9x8gf2tvdw0s3jn54khce6mua7l'
const GENERATORS = [0x98f2bc8e61n, 0x79b76d99e2n, 0xf33e5fb3c4n, 0xae2eabe2a8n, 0x1e4f43e470n]

export interface CashAddress {
  /** 0 pays a key, 1 a script. */
  kind: 0 | 1
  /** 20 bytes. */
  hash: Uint8Array
}

/** With its prefix, "bitcoincash:". */
export function cashAddr({ kind, hash }: CashAddress): string {
  const prefix = 'bitcoincash'
  const words = bech32.toWords(concatBytes(Uint8Array.of(kind << 3), hash))
  const sum = polymod([...prefixWords(prefix), ...words, 0, 0, 0, 0, 0, 0, 0, 0])
  const checksum = Array.from({ length: 8 }, (_, at) => Number((sum >> BigInt(5 * (7 - at))) & 31n))
  return `${prefix}:${[...words, ...checksum].map((word) => LETTERS.charAt(word)).join('')}`
}

/** Takes the text with or without its prefix. */
export function decodeCashAddr(text: string): CashAddress {
  const parts = text.trim().toLowerCase().split(':')
  if (parts.length > 2) throw new Error('Invalid CashAddr')
  const [prefix = '', payload = ''] = parts.length === 2 ? parts : ['bitcoincash', ...parts]
  const words = Array.from(payload, (letter) => LETTERS.indexOf(letter))
  if (words.includes(-1)) throw new Error('Invalid CashAddr character')
  if (polymod([...prefixWords(prefix), ...words]) !== 0n) throw new Error('Invalid CashAddr checksum')
  const [version, ...hash] = regroup(words.slice(0, -8))
  if (version === undefined) throw new Error('Invalid CashAddr payload')
  if (version & 0x80) throw new Error('Unsupported CashAddr version')
  const kind = (version >> 3) & 31
  if (kind !== 0 && kind !== 1) throw new Error('Unsupported CashAddr type')
  if (hash.length !== 20) throw new Error('Unsupported CashAddr hash length')
  return { kind, hash: Uint8Array.from(hash) }
}

function regroup(words: number[]): Uint8Array {
  try {
    return bech32.fromWords(words)
  } catch {
    throw new Error('Invalid CashAddr payload')
  }
}

function prefixWords(prefix: string): number[] {
  return [...Array.from(prefix, (letter) => letter.charCodeAt(0) & 31), 0]
}

function polymod(words: readonly number[]): bigint {
  let sum = 1n
  for (const word of words) {
    const top = sum >> 35n
    sum = ((sum & 0x07ffffffffn) << 5n) ^ BigInt(word)
    for (const [bit, generator] of GENERATORS.entries()) if ((top >> BigInt(bit)) & 1n) sum ^= generator
  }
  return sum ^ 1n
}
