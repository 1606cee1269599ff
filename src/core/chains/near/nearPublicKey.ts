import { attempt } from '#lib/attempt.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'

/** A key's length tells its kind. */
export type NearKeyKind = 'ed25519' | 'secp256k1' | 'ml-dsa-65'

/** In the order of their tags. */
const KINDS: readonly { kind: NearKeyKind; length: number }[] = [
  { kind: 'ed25519', length: 32 },
  { kind: 'secp256k1', length: 64 },
  { kind: 'ml-dsa-65', length: 1952 },
]

export function nearKeyKind(publicKey: Uint8Array): NearKeyKind {
  return kindAt(nearKeyTag(publicKey)).kind
}

/** The byte before the key in a transaction. */
export function nearKeyTag(publicKey: Uint8Array): number {
  const tag = KINDS.findIndex(({ length }) => length === publicKey.length)
  if (tag < 0) throw new Error(`not a NEAR public key (${publicKey.length} bytes)`)
  return tag
}

export function nearKeyLength(tag: number): number {
  return kindAt(tag).length
}

/** The bytes of a key text such as "ed25519:…". Undefined for anything else, the handle of an ML-DSA key included. */
export function parseNearPublicKey(text: string): Uint8Array | undefined {
  const found = KINDS.find(({ kind }) => text.startsWith(`${kind}:`))
  const bytes = found && attempt(() => base58ToBytes(text.slice(found.kind.length + 1)))
  return bytes?.length === found?.length ? bytes : undefined
}

function kindAt(tag: number) {
  const found = KINDS[tag]
  if (!found) throw new Error('unsupported key type')
  return found
}
