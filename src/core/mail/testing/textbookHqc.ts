// HQC from its definitions, as a judge of the real one: polynomials are big integers, codes are their formulas, and
// nothing is shared with it but the hash functions.

import { sha3_256, sha3_512, shake256 } from '@noble/hashes/sha3.js'

import type { HqcParams } from '#core/mail/hqc/hqcParams.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { fromLittleEndian, toLittleEndian } from '#lib/bytes/littleEndian.ts'

export function textbookHqc({ n, n1, n2, k, t, omega, omegaE, omegaR }: HqcParams, seed: Uint8Array) {
  const nBytes = Math.ceil(n / 8)
  const vector = (positions: Iterable<number>) =>
    [...positions].reduce((sum, at) => sum | (1n << BigInt(at)), 0n)
  // Multiplies modulo x^n - 1: shifted copies add by XOR, then bits from n up fold onto the
  // bottom. One fold is enough, as both factors have degree below n. With n = 5, position 3 times
  // 0b00100 gives 2^5, which folds to 1.
  const times = (positions: Iterable<number>, dense: bigint) => {
    const product = [...positions].reduce((sum, at) => sum ^ (dense << BigInt(at)), 0n)
    return BigInt.asUintN(n, product) ^ (product >> BigInt(n))
  }

  // Draws at or above the largest multiple of n within 2^24 are skipped, since keeping them would
  // favour low positions. The set drops repeats.
  function keyPositions(read: Stream): Set<number> {
    const positions = new Set<number>()
    while (positions.size < omega) {
      const draw = Number(fromLittleEndian(read(3)))
      if (draw < Math.floor(2 ** 24 / n) * n) positions.add(draw % n)
    }
    return positions
  }

  function noisePositions(read: Stream, weight: number): number[] {
    const positions = Array.from(
      { length: weight },
      (_, at) => at + Number((fromLittleEndian(read(4)) * BigInt(n - at)) >> 32n),
    )
    // Replaces a position that recurs further on by its own index, which is free because later
    // entries are all larger. [2, 2, 2] becomes [2, 1, 2], then [0, 1, 2].
    for (let at = weight - 2; at >= 0; at--)
      if (positions.slice(at + 1).includes(positions[at] as number)) positions[at] = at
    return positions
  }

  /** Reed-Solomon by long division, then every bit of Reed-Muller by its parity. */
  function encode(message: Uint8Array): bigint {
    let generator = [1]
    // Multiplies by (x + root), lowest coefficient first: [1] becomes [3, 1].
    for (let i = 1, root = 3; i <= 2 * t; i++, root = fieldTimes(root, 3))
      generator = [0, ...generator].map((shifted, at) => shifted ^ fieldTimes(generator[at] ?? 0, root))
    let rest = [...new Uint8Array(n1 - k), ...message]
    for (let top = n1 - 1; top >= 2 * t; top--) {
      // Cancels the leading place; indexes outside the generator read as zero.
      const lead = rest[top] ?? 0
      rest = rest.map((byte, at) => byte ^ fieldTimes(lead, generator[at - top + 2 * t] ?? 0))
    }
    const bits = [...rest.slice(0, n1 - k), ...message].flatMap((symbol) =>
      Array.from(
        { length: n2 },
        (_, at) => (symbol & (128 | ((at % 128) ^ 7))).toString(2).replaceAll('0', '').length % 2,
      ),
    )
    // Reversed because a binary literal starts with its highest bit, and bit 0 must come first in
    // the code.
    return BigInt(`0b${bits.toReversed().join('')}`)
  }

  const secretStream = stream(seed, k)
  const seeds = sha3_512(withByte(2, secretStream(32)))
  const sigma = secretStream(k)
  const keyStream = stream(seeds.subarray(0, 32))
  // `y` is read before `x` from the same stream; swapping them gives another key.
  const y = keyPositions(keyStream)
  const x = keyPositions(keyStream)
  const h = BigInt.asUintN(n, fromLittleEndian(stream(seeds.subarray(32))(nBytes)))
  const s = vector(x) ^ times(y, h)
  const publicKey = concatBytes(seeds.subarray(32), toLittleEndian(s, nBytes))
  const keyHash = sha3_256(withByte(1, publicKey))

  return {
    publicKey,
    encapsulate({ m, salt }: { m: Uint8Array; salt: Uint8Array }) {
      const derived = sha3_512(withByte(0, keyHash, m, salt))
      const read = stream(derived.subarray(32))
      const [r2 = [], e = [], r1 = []] = [omegaR, omegaE, omegaR].map((weight) =>
        noisePositions(read, weight),
      )
      const u = vector(r1) ^ times(r2, h)
      // The product has n bits and is cut to the n1 * n2 bits of the code.
      const v = encode(m) ^ BigInt.asUintN(n1 * n2, times(r2, s) ^ vector(e))
      const cipherText = concatBytes(toLittleEndian(u, nBytes), toLittleEndian(v, (n1 * n2) / 8), salt)
      return { cipherText, sharedSecret: derived.slice(0, 32) }
    },
    // Needs `sigma`, which is not part of the public key.
    rejectionKey: (cipherText: Uint8Array) => sha3_256(withByte(3, keyHash, sigma, cipherText)),
  }
}

type Stream = (length: number) => Uint8Array

function stream(seed: Uint8Array, ...suffix: number[]): Stream {
  const bytes = shake256(Uint8Array.of(...seed, ...suffix), { dkLen: 8192 })
  let at = 0
  // The start is read before `at` moves, so reads follow on without overlap. Past 8192 bytes they
  // come out short without a throw.
  return (length) => bytes.slice(at, (at += length))
}

function withByte(last: number, ...parts: Uint8Array[]): Uint8Array {
  // The last byte, 0 to 3 here, keeps the uses of the hashes apart.
  return concatBytes(...parts, Uint8Array.of(last))
}

function fieldTimes(a: number, b: number): number {
  let product = 0
  for (let bit = 0; bit < 8; bit++) if (b & (1 << bit)) product ^= a << bit
  // Reduces from the top bit down: 128 times 2 is 0x100, which becomes 0x1b.
  for (let bit = 14; bit >= 8; bit--) if (product & (1 << bit)) product ^= 0x11b << (bit - 8)
  return product
}
