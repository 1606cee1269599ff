import { bech32 as first, bech32m as second } from '@scure/base'

/** `bech32m` has another checksum; a text of one kind never passes as the other. */
export type Bech32Kind = 'bech32' | 'bech32m'
export interface Bech32Text {
  prefix: string
  bytes: Uint8Array<ArrayBuffer>
}
const kinds = { bech32: first, bech32m: second }

// Longer than the 90 characters of the first standard: unified and shielded addresses need it.
const MAX_LENGTH = 1023

export function toBech32(prefix: string, bytes: Uint8Array, kind: Bech32Kind = 'bech32'): string {
  return kinds[kind].encode(prefix, kinds[kind].toWords(bytes), MAX_LENGTH)
}

/** Refuses a wrong checksum and mixed case. The prefix comes back in lower case. */
export function fromBech32(text: string, kind: Bech32Kind = 'bech32'): Bech32Text {
  const { prefix, bytes } = kinds[kind].decodeToBytes(text, MAX_LENGTH)
  return { prefix, bytes: bytes as Uint8Array<ArrayBuffer> }
}

/** A witness address: version 0 is written as bech32, later ones as bech32m. */
export function toSegwitAddress(prefix: string, version: number, program: Uint8Array): string {
  const coder = kinds[version === 0 ? 'bech32' : 'bech32m']
  return coder.encode(prefix, [version, ...coder.toWords(program)], 90)
}

export interface SegwitAddress {
  prefix: string
  version: number
  program: Uint8Array<ArrayBuffer>
}

/** Refuses versions above 16, programs of a length that the version does not allow and the other version's checksum. */
export function fromSegwitAddress(text: string): SegwitAddress {
  const old = first.decodeUnsafe(text, 90)
  const { prefix, words } = old ?? second.decode(text, 90)
  const [version, ...rest] = words
  if (version === undefined || version > 16 || (version === 0) !== Boolean(old)) {
    throw new Error('The address has a wrong version or checksum.')
  }
  const program = first.fromWords(rest) as Uint8Array<ArrayBuffer>
  const { length } = program
  if (length < 2 || length > 40 || (version === 0 && length !== 20 && length !== 32)) {
    throw new Error('The address has a wrong length.')
  }
  return { prefix, version, program }
}
