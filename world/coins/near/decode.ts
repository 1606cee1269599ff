/*
 * Decodes signed NEAR transactions, works out their ids and checks their signatures, for ed25519
 * and ML-DSA-65 keys. It also turns keys into the text they are listed under. A bad signature is
 * reported as a flag, so the caller has to look at it.
 */
import { createHash } from 'node:crypto'

import { ed25519 } from '@noble/curves/ed25519.js'
import { ml_dsa65 } from '@noble/post-quantum/ml-dsa.js'
import { base58 } from '@scure/base'

type Key = Partial<Record<'ed25519Key' | 'secp256k1Key' | 'mlDsaKey', { data: number[] }>>

export interface Action {
  transfer?: { deposit: bigint }
  functionCall?: { methodName: string; args: number[]; gas: bigint; deposit: bigint }
  addKey?: { publicKey: Key }
  deleteKey?: { publicKey: Key }
}

interface Draft {
  signerId: string
  receiverId: string
  nonce: bigint
  blockHash: number[]
  publicKey: Key
  actions: Action[]
}

export interface Decoded extends Draft {
  id: string
  /**
   * Tells whether the signature fits the key in the transaction. Whether that key belongs to
   * signerId is not checked here.
   */
  isSigned: boolean
}

/**
 * The promise is kept, not its result, so that calls made at once share one load. Loading twice
 * would add the third key type to the schema twice.
 */
let loading: Promise<typeof import('@near-js/transactions')> | undefined

/** NEAR's library, taught the third key type, which it predates. */
async function loadSdk() {
  const sdk = await import('@near-js/transactions')
  const { PublicKey, Signature } = sdk.SCHEMA as unknown as Record<string, { enum: object[] }>
  const bytes = (len: number) => ({ struct: { data: { array: { type: 'u8', len } } } })
  // Borsh tells the variants of an enum apart by position, so these must be appended.
  PublicKey?.enum.push({ struct: { mlDsaKey: bytes(1952) } })
  Signature?.enum.push({ struct: { mlDsaSignature: bytes(3309) } })
  return sdk
}

export async function decodeSigned(bytes: Uint8Array): Promise<Decoded> {
  const sdk = await (loading ??= loadSdk())
  const signed = sdk.decodeSignedTransaction(bytes)
  const draft = signed.transaction as unknown as Draft
  const { ed25519Key, mlDsaKey } = draft.publicKey
  // The signature comes last, after one byte for its type.
  const length = mlDsaKey ? 3309 : 64
  // Drops the signature and its type byte, 65 bytes for ed25519 or 3310 for ML-DSA, and hashes the
  // transaction as it was sent.
  const hash = createHash('sha256')
    .update(bytes.subarray(0, -length - 1))
    .digest()
  // A secp256k1 key leaves this empty, and the transaction then counts as unsigned.
  const key = Uint8Array.from((mlDsaKey ?? ed25519Key)?.data ?? [])
  const isSigned =
    key.length > 0 && (mlDsaKey ? ml_dsa65 : ed25519).verify(bytes.subarray(-length), hash, key)
  return { ...draft, id: base58.encode(hash), isSigned }
}

/** The text under which nodes keep a key. */
export function listedKey(key: Key | string): string {
  // An ML-DSA key written out in full is shortened to its handle; other texts are returned as they
  // are.
  if (typeof key === 'string')
    return key.startsWith('ml-dsa-65:') ? handleOf(base58.decode(key.slice('ml-dsa-65:'.length))) : key
  if (key.mlDsaKey) return handleOf(Uint8Array.from(key.mlDsaKey.data))
  const data = base58.encode(Uint8Array.from((key.ed25519Key ?? key.secp256k1Key)?.data ?? []))
  return `${key.ed25519Key ? 'ed25519' : 'secp256k1'}:${data}`
}

/**
 * Hashes a fixed label and then the key, so 1952 bytes become a digest of 32.
 */
function handleOf(key: Uint8Array): string {
  const digest = createHash('sha3-256').update('near:ml-dsa-65-pubkey-hash:v1').update(key).digest()
  return `ml-dsa-65-hash:${base58.encode(digest)}`
}
