/*
 * Sets the signer against an independent verifier, under two patterned seeds. The setup makes one
 * key and one signature for each seed, which the tests share and change only in copies. The last
 * test goes further and rebuilds the randomiser and one FORS secret from the seed with bare
 * hashes.
 */
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { concatBytes } from '@noble/hashes/utils.js'
import { beforeAll, describe, expect, it } from 'vitest'
import { c10Keygen, c10Sign, c10Verify } from './c10.ts'
import { plainC10Verify } from './testing/plainC10Verify.ts'

/**
 * Values wrap at 256: from 200, the byte at offset 8 is 0.
 */
const pattern = (length: number, start: number) => Uint8Array.from({ length }, (_, at) => start + 7 * at)

const flipped = (bytes: Uint8Array, at: number) =>
  bytes.map((byte, index) => (index === at ? byte ^ (1 << (at % 8)) : byte))

describe.each([1, 200])('C10 before a second verifier (seed %i)', (start) => {
  const seed = pattern(48, start)
  const message = pattern(32, start + 1)
  const randomness = pattern(16, start + 2)
  let key: ReturnType<typeof c10Keygen>
  let signature: Uint8Array

  beforeAll(() => {
    key = c10Keygen(seed.slice())
    signature = c10Sign(key, message, randomness)
  }, 120_000)

  it('accepts the signature, for this message and key only', () => {
    expect(plainC10Verify(key, message, signature)).toBe(true)
    expect(plainC10Verify(key, flipped(message, 31), signature)).toBe(false)
    expect(plainC10Verify({ ...key, pkRoot: flipped(key.pkRoot, 0) }, message, signature)).toBe(false)
  })

  it('agrees that a change in any field spoils it', () => {
    // No field is shorter than 16 bytes but the two counters.
    const places = [...Array.from({ length: 268 }, (_, n) => 15 * n), 3027, 3863, 4007]
    // Multiples of 15 run to 4005 and can't step over a 16-byte field. The counters lie at 3024 to
    // 3027 and 3860 to 3863, so 3027 and 3863 hit their last bytes. A place counts as accepted if
    // either verifier takes it.
    const accepted = places.filter((at) => {
      const changed = flipped(signature, at)
      return plainC10Verify(key, message, changed) || c10Verify(key, message, changed)
    })
    expect(accepted).toEqual([])
  }, 120_000)

  // No verifier can see how R and the secrets were made, yet every address depends on the latter.
  it('takes R from the first fitting counter and its secrets from the seed', () => {
    const [skSeed, skPrf, pkSeed] = [seed.slice(0, 16), seed.slice(16, 32), seed.slice(32)]
    const gap = new Uint8Array(16)
    const ones = new Uint8Array(32).fill(0xff)
    let r: Uint8Array
    let digest: Uint8Array
    let counter = 0
    const word = (at: number) => new DataView(digest.buffer).getUint32(at)
    // The word at byte 16 starts at bit 128. Shifted by 17 and masked, it leaves bits 132 to 142,
    // the leaf of the last FORS tree, which must be 0.
    do {
      // The shift is evaluated before the increment, so both bytes come from one counter: 300
      // gives 0, 0, 1, 44.
      const count = Uint8Array.of(0, 0, counter >> 8, counter++)
      r = hmac(sha256, skPrf, concatBytes(randomness, message, count)).slice(0, 16)
      digest = sha256(concatBytes(pkSeed, gap, key.pkRoot, gap, r, gap, message, ones))
    } while (((word(16) >>> 17) & 0x7ff) !== 0)
    expect(signature.slice(0, 16)).toEqual(r)

    // Bits 143 to 160: the upper nine are the tree, the lower nine the key pair.
    const leaf = (word(17) >>> 7) & 0x3ffff
    const secret = (type: number, chain: number, at: number) => {
      const address = new DataView(new ArrayBuffer(22))
      address.setUint32(5, leaf >> 9)
      address.setUint8(9, type)
      address.setUint32(10, leaf % 512)
      address.setUint32(14, chain)
      address.setUint32(18, at)
      const input = concatBytes(pkSeed, gap, gap, gap, new Uint8Array(address.buffer), skSeed)
      return sha256(input).slice(0, 16)
    }
    // The last of 13 secrets starts at 16 + 12 * 16 = 208. Its leaf is 0, so its number across all
    // trees is 12 * 2048.
    expect(signature.slice(208, 224)).toEqual(secret(6, 0, 12 * 2048))
  })
})
