// Why a spend needs a search. A position asks for a signature so short that its s must fall into a narrow window, and s is
// fixed by two hashes of the transaction and one secret scalar: only few transactions fit, and only the owner can tell.

import { secp256k1 } from '@noble/curves/secp256k1.js'

import { lengthWindow } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { codeSeparatorEnds } from '#core/pq/bitcoin/script/scriptCode.ts'
import { derSignature } from '#core/pq/bitcoin/transaction/derSignature.ts'
import { type VaultTx, sighash } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'

import { HALF, mod, ORDER, R_HALF, R_HALF_INVERSE } from './curve.ts'
import type { VaultSecret } from './VaultSecret.ts'

/** With which sign an entry's scalar serves a position. */
export type Sign = 1 | -1

/** What the witness shows for one position beside the revealed entry. */
export interface GateKeys {
  /** The puzzle signature. */
  T: Uint8Array
  A: Uint8Array
  B: Uint8Array
}

/** One hash for each section of the script, as numbers modulo the order. */
export function sighashes(
  tx: VaultTx,
  inputIndex: number,
  witnessScript: Uint8Array,
  value: bigint,
): bigint[] {
  return sectionHashes(tx, inputIndex, witnessScript, value).map((hash) => hash())
}

/** Each hash is worked out when it is first asked for: most candidates fail at their first position. */
export function sectionHashes(
  tx: VaultTx,
  inputIndex: number,
  witnessScript: Uint8Array,
  value: bigint,
): (() => bigint)[] {
  return sectionStarts(witnessScript).map((start) => {
    let known: bigint | undefined
    return () => (known ??= mod(fromBigEndian(sighash(tx, inputIndex, witnessScript.subarray(start), value))))
  })
}

const starts = new WeakMap<Uint8Array, readonly number[]>()

/** Reading a script takes longer than hashing it, and a search asks for thousands of transactions of one key. */
function sectionStarts(script: Uint8Array): readonly number[] {
  const found = starts.get(script) ?? [0, ...codeSeparatorEnds(script)]
  starts.set(script, found)
  return found
}

/** The sign with which the scalar gives a signature of exactly `length` bytes, or 0. */
export function windowSign(zNext: bigint, zThis: bigint, scalar: bigint, length: number): Sign | 0 {
  const { a, L } = lengthWindow(length)
  for (const sign of [1, -1] as const) {
    const s = puzzleS(zNext, zThis, scalar, sign)
    if (a <= s && s <= L) return sign
  }
  return 0
}

/** Nothing when a value is zero, which has no signature or no key. */
export function gateKeys(zNext: bigint, zThis: bigint, scalar: bigint, sign: Sign): GateKeys | null {
  const s = puzzleS(zNext, zThis, scalar, sign)
  const half = mod(BigInt(sign) * scalar * HALF)
  const a = mod((half - zThis) * R_HALF_INVERSE)
  const b = mod((-half - zNext) * R_HALF_INVERSE)
  if (s === 0n || a === 0n || b === 0n) return null
  return { T: derSignature(R_HALF, s), A: publicKey(a), B: publicKey(b) }
}

export interface Candidate {
  readonly entry: number
  readonly sign: Sign
}

/** The entries that serve a position. Only the neighbours of the wanted value can. */
export function candidateEntries(
  secret: VaultSecret,
  zNext: bigint,
  zThis: bigint,
  length: number,
): Candidate[] {
  const values = signedValues(secret)
  const target = mod(-2n * (zNext - zThis))
  let low = 0
  let high = values.length
  while (low < high) {
    const middle = (low + high) >> 1
    if ((values[middle] as SignedValue).value < target) low = middle + 1
    else high = middle
  }
  const near = new Set([low - 1, low, 0, values.length - 1])
  return [...near].flatMap((at) => {
    const found = values[at]
    if (!found) return []
    const { entry, sign } = found
    const scalar = secret.scalars[entry] as bigint
    return windowSign(zNext, zThis, scalar, length) === sign ? [{ entry, sign }] : []
  })
}

interface SignedValue extends Candidate {
  readonly value: bigint
}

const sorted = new WeakMap<VaultSecret, readonly SignedValue[]>()

function signedValues(secret: VaultSecret): readonly SignedValue[] {
  const known = sorted.get(secret)
  if (known) return known
  const values = secret.scalars
    .flatMap((scalar, entry): SignedValue[] => [
      { value: scalar, entry, sign: 1 },
      { value: ORDER - scalar, entry, sign: -1 },
    ])
    .toSorted((one, other) => (one.value < other.value ? -1 : 1))
  sorted.set(secret, values)
  return values
}

/** Low S, as nodes want it. */
function puzzleS(zNext: bigint, zThis: bigint, scalar: bigint, sign: Sign): bigint {
  const s = mod(2n * (zNext - zThis) + BigInt(sign) * scalar)
  return s < ORDER - s ? s : ORDER - s
}

function publicKey(scalar: bigint): Uint8Array {
  return secp256k1.Point.BASE.multiply(scalar).toBytes(true)
}
