// A reference string for the local world. Its secret is 2, so anyone can forge proofs under it: it must never reach the
// public build. The prover's library accepts only the ceremony's string, so the local profile gets a copy that expects
// this one.
import { createHash } from 'node:crypto'

import { FpInvertBatch } from '@noble/curves/abstract/modular.js'
import { bn254 } from '@noble/curves/bn254.js'

import type { ReferenceString } from '#lib/circuits/honkBackend.ts'

const word = (value: bigint) => value.toString(16).padStart(64, '0')
const bytes = (...values: bigint[]) => Buffer.from(values.map(word).join(''), 'hex')
const sha256 = (data: Uint8Array) => createHash('sha256').update(data).digest()

/** The ceremony's secret times the second group's generator: x0, x1, y0, y1. */
const CEREMONY_G2 = [
  0x0118c4d5b837bcc2bc89b5b398b5974e9f5944073b32078b7e231fec938883b0n,
  0x260e01b251f6f1c7e7ff4e580791dee8ea51d87a358e038b4efe30fac09383c1n,
  0x22febda3c0c0632a56475b4214e5615e11e6dd3f96e6cea2854a87d4dacc5e55n,
  0x04fc6369f7110fe3d25156c1bb9a72859cf2a04641f99ba4ee413c80da6a5fe4n,
]
export const ceremonyG2: Uint8Array = bytes(...CEREMONY_G2)

const g2 = bn254.G2.Point.BASE.double().toAffine()
const DEVELOPMENT_G2 = [g2.x.c0, g2.x.c1, g2.y.c0, g2.y.c1]

/** Each point is twice the one before it, written as x and y of 32 bytes each. */
export function developmentString(count: number): ReferenceString {
  const points = [bn254.G1.Point.BASE]
  for (let point = bn254.G1.Point.BASE; points.length < count; points.push(point)) point = point.double()
  const inverses = FpInvertBatch(
    bn254.fields.Fp,
    points.map((point) => point.Z),
  )
  const g1 = Buffer.alloc(count * 64)
  points.forEach((point, at) => {
    const { x, y } = point.toAffine(inverses[at])
    g1.set(bytes(x, y), at * 64)
  })
  return { g1, count, g2: bytes(...DEVELOPMENT_G2) }
}

/** Where the prover's code holds the hash of its point in the second group, and right behind it the first's second. */
export function pinnedAt(code: Buffer, point: Uint8Array): number {
  const pin = sha256(point)
  const at = code.indexOf(pin)
  if (at < 0 || at !== code.lastIndexOf(pin))
    throw new Error('The prover pins its reference string in a new way.')
  return at
}

export function developmentProver(code: Buffer): Buffer {
  const at = pinnedAt(code, ceremonyG2)
  const string = developmentString(2)
  const copy = Buffer.from(code)
  copy.set(sha256(string.g2), at)
  copy.set(string.g1.subarray(64), at + 32)
  return copy
}

/** The library writes the ceremony's point into the Solidity, whatever string made the key. */
export function developmentVerifier(solidity: string): string {
  return CEREMONY_G2.reduce((text, value, at) => {
    if (!text.includes(word(value))) throw new Error('The verifier names its reference string in a new way.')
    return text.replaceAll(word(value), word(DEVELOPMENT_G2[at] ?? 0n))
  }, solidity)
}
