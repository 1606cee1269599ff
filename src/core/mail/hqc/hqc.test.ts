/*
 * Tests the HQC key encapsulation for each of its three parameter sets, then the samplers and the
 * parameter checks. Whole exchanges are compared with a separate textbook implementation and with
 * frozen fingerprints, while the decoders and the vector rotation are driven to their limits
 * directly. Randomness in the exchanges comes from labelled seeds, so every run sees the same
 * bytes.
 */
import { describe, expect, test } from 'vitest'

import { fingerprint, flipped, seededBytes } from '#core/mail/testing/testIdentity.ts'
import { textbookHqc } from '#core/mail/testing/textbookHqc.ts'
import { randomOf } from '#lib/randomOf.ts'

import { HQC1, HQC3, HQC5 } from './hqcParams.ts'
import { hqcTables } from './hqcTables.ts'
import { makeHqcKem } from './makeHqcKem.ts'
import { reedMullerDecode, reedMullerEncode } from './reedMuller.ts'
import { reedSolomonDecode, reedSolomonEncode } from './reedSolomon.ts'
import { sampleFixedWeight, sampleRejection } from './samplers.ts'
import { addSparse, hqcSparseMul } from './vectors.ts'

// The sizes are those of public key and ciphertext. For HQC-1, 17669 bits take 2209 bytes, so the
// key has 32 + 2209 = 2241 and the ciphertext 2209 + 46·384/8 + 16 = 4433. Of the 2209·8 bits, 3
// are spare.
describe.each([
  { params: HQC1, rounds: 12, sizes: [2241, 4433], spareBits: 3, golden: 'a30b21bbef1373e02fdf89e3620418e4' },
  { params: HQC3, rounds: 2, sizes: [4514, 8978], spareBits: 5, golden: 'a2482ccbf54dc590c5fd207838ca7a14' },
  { params: HQC5, rounds: 2, sizes: [7237, 14421], spareBits: 3, golden: '41a88098b5b7f6ddf1cef2dc58b40909' },
])('$params.name', ({ params, rounds, sizes, spareBits, golden }) => {
  const { name, n, n1, k, t } = params
  const kem = makeHqcKem(params)
  const tables = hqcTables(params)
  const exchange = (label: string) => {
    const random = seededBytes(label)
    const keys = kem.keygen(random(32))
    const coins = { m: random(k), salt: random(16) }
    return { ...keys, coins, ...kem.encapsulate(keys.publicKey, coins) }
  }

  test('keys, ciphertexts and secrets are those of the textbook, and decapsulate', () => {
    for (let round = 0; round < rounds; round++) {
      const { publicKey, secretKey, coins, cipherText, sharedSecret } = exchange(`round ${round}`)
      // The secret key is the 32-byte seed, so the textbook can derive everything else from it.
      const textbook = textbookHqc(params, secretKey)
      expect(publicKey).toEqual(textbook.publicKey)
      expect({ cipherText, sharedSecret }).toEqual(textbook.encapsulate(coins))
      expect(kem.decapsulate(cipherText, secretKey)).toEqual(sharedSecret)
    }
  })

  // A change of these bytes would break keys already published, even if the round trips still
  // passed.
  test('sizes and bytes are frozen', () => {
    const { publicKey, cipherText, sharedSecret } = exchange('golden')
    expect([publicKey.length, cipherText.length]).toEqual(sizes)
    expect(fingerprint(publicKey, cipherText, sharedSecret)).toBe(golden)
  })

  test('a changed bit of u, of its spare bits, of v or of the salt gives the rejection key', () => {
    const { secretKey, cipherText } = exchange('tampered')
    const textbook = textbookHqc(params, secretKey)
    // With 3 or 5 spare bits, the top bit of u's last byte lies beyond the vector in every set.
    const spare = cipherText.with(tables.nBytes - 1, (cipherText[tables.nBytes - 1] ?? 0) | 0x80)
    // The last 16 bytes are the salt, so −17 is the last byte of v and −1 the last of the salt.
    for (const changed of [spare, ...[5, -17, -1].map((at) => flipped(cipherText, at))])
      expect(kem.decapsulate(changed, secretKey)).toEqual(textbook.rejectionKey(changed))
  })

  test('wrong lengths, and a public key with a bit beyond the vector, are refused', () => {
    const { publicKey, secretKey, cipherText, coins } = exchange('refused')
    const withLastByte = (byte: number) => () => kem.encapsulate(publicKey.with(-1, byte), coins)
    // With 3 spare bits, 0x80 >> 3 is 0x10, the highest bit in use, and 0x100 >> 3 is 0x20, the
    // first one beyond.
    expect(withLastByte(0x80 >> spareBits)).not.toThrow()
    expect(withLastByte(0x100 >> spareBits)).toThrow(`${name}: malformed public key`)
    expect(() => kem.keygen(new Uint8Array(31))).toThrow(`${name}: the seed must be 32 bytes`)
    expect(() => kem.encapsulate(publicKey.subarray(1), coins)).toThrow(
      `${name}: the public key must be ${sizes[0]} bytes`,
    )
    // The secret key stands in as a salt of 32 bytes instead of 16.
    expect(() => kem.encapsulate(publicKey, { ...coins, salt: secretKey })).toThrow(
      `${name}: bad encapsulation coins`,
    )
    expect(() => kem.decapsulate(cipherText.subarray(1), secretKey)).toThrow(
      `${name}: the ciphertext must be ${sizes[1]} bytes`,
    )
    expect(() => kem.decapsulate(cipherText, secretKey.subarray(1))).toThrow(
      `${name}: the secret key must be 32 bytes`,
    )
  })

  // Honest ciphertexts hardly ever get this noisy, so the round trips above don't reach the decoders' limits.
  test('Reed-Solomon corrects any number of wrong bytes up to t', () => {
    const bytes = seededBytes(name)
    const random = randomOf(n)
    // Goes ten times through every number of errors from 0 to t.
    for (let round = 0; round < 10 * (t + 1); round++) {
      const message = bytes(k)
      const word = reedSolomonEncode(tables, message)
      // The places are distinct and the XOR is with 1 to 255, so exactly the intended number of
      // bytes is wrong.
      for (const at of places(round % (t + 1), n1, random))
        word[at] = (word[at] ?? 0) ^ (1 + Math.floor(random() * 255))
      expect(reedSolomonDecode(tables, word), `round ${round}`).toEqual(message)
    }
  })

  test('Reed-Muller finds every byte with just under a quarter of its bits wrong', () => {
    const random = randomOf(n)
    const symbols = Uint8Array.from({ length: 256 }, (_, symbol) => symbol)
    const code = reedMullerEncode(tables, symbols)
    for (const symbol of symbols) {
      // Codewords of two different bytes differ in at least half their bits, so below a quarter
      // wrong the right one is still the closest. For n2 = 384 that is 95 bits.
      for (const bit of places(params.n2 / 4 - 1, params.n2, random)) {
        const at = (symbol * params.n2 + bit) >> 3
        code[at] = (code[at] ?? 0) ^ (1 << (bit & 7))
      }
    }
    expect(reedMullerDecode(tables, code)).toEqual(symbols)
  })

  test('a rotation is right at the ends of words and of the vector', () => {
    const vectorOf = (positions: number[]) =>
      addSparse(new Int32Array(Math.ceil(n / 32)), Int32Array.from(positions))
    // Both sides of a word boundary, a bit in the middle and the very last one, which wraps to 0
    // when moved by 1.
    const set = [0, 31, 32, 1000, n - 1]
    for (const by of [0, 1, n % 32, 31, 32, n - 32, n - 1])
      expect(hqcSparseMul(n, Int32Array.of(by), vectorOf(set))).toEqual(
        vectorOf(set.map((at) => (at + by) % n)),
      )
  })
})

test('the samplers never give a position twice, and skip draws that would be biased', () => {
  // Of the draws, 7 is taken, 0xffffff lies past the last whole multiple of 17669, 17676 reduces
  // to 7 again, 17669 gives 0, and 17668 stays.
  const draws = [7, 0xffffff, 17669 + 7, 17669, 17668]
  // Hands out the low three bytes of a draw, which needs a little-endian machine.
  const read = () => new Uint8Array(Uint32Array.of(draws.shift() ?? 0).buffer, 0, 3)
  expect([...sampleRejection(read, 17669, 3)]).toEqual([7, 0, 17668])
  // Every draw is the largest possible, yet three different positions must come out.
  expect([...sampleFixedWeight((length) => new Uint8Array(length).fill(255), 17669, 3)]).toEqual([
    0, 1, 17668,
  ])
})

test('parameters that make no code are refused', () => {
  // The 46 − 16 = 30 check bytes correct 15 errors, so t = 14 doesn't fit.
  expect(() => makeHqcKem({ ...HQC1, t: 14 })).toThrow('bad Reed-Solomon parameters')
  // 384 bits are three Reed-Muller codewords of 128; 320 would be two and a half.
  expect(() => makeHqcKem({ ...HQC1, n2: 320 })).toThrow('bad code length')
})

/**
 * The set drops repeats, so the count must not exceed the number of places or the loop won't end.
 */
function places(count: number, below: number, random: () => number): Set<number> {
  const chosen = new Set<number>()
  while (chosen.size < count) chosen.add(Math.floor(random() * below))
  return chosen
}
