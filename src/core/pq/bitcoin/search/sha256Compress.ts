// SHA-256's inner function (FIPS 180-4), for searches that hash the same beginning millions of times. With all rounds
// written out and the message in local variables it is four times as fast as a loop over arrays.

export const INITIAL_STATE: readonly number[] = [
  0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19,
]

/** The first 32 bits of the fractional parts of the cube roots of the first 64 primes. */
export const ROUND_CONSTANTS = Int32Array.from([
  0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5, 0xd807aa98,
  0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174, 0xe49b69c1, 0xefbe4786,
  0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da, 0x983e5152, 0xa831c66d, 0xb00327c8,
  0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967, 0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13,
  0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85, 0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819,
  0xd6990624, 0xf40e3585, 0x106aa070, 0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a,
  0x5b9cca4f, 0x682e6ff3, 0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7,
  0xc67178f2,
])

/** Changes `state`, eight words, by one block of sixteen. */
export function sha256Compress(state: Int32Array, words: Int32Array): void {
  // Both arrays must be full: `at` only casts, so a missing word would be undefined, make its sum
  // NaN and end as 0 without an error. `words` is only read, so a caller can use its buffer again.
  let w0 = at(words, 0)
  let w1 = at(words, 1)
  let w2 = at(words, 2)
  let w3 = at(words, 3)
  let w4 = at(words, 4)
  let w5 = at(words, 5)
  let w6 = at(words, 6)
  let w7 = at(words, 7)
  let w8 = at(words, 8)
  let w9 = at(words, 9)
  let w10 = at(words, 10)
  let w11 = at(words, 11)
  let w12 = at(words, 12)
  let w13 = at(words, 13)
  let w14 = at(words, 14)
  let w15 = at(words, 15)
  // Working copies. `state` itself stays as it was until the end, where the old values are added
  // once more.
  let a = at(state, 0)
  let b = at(state, 1)
  let c = at(state, 2)
  let d = at(state, 3)
  let e = at(state, 4)
  let f = at(state, 5)
  let g = at(state, 6)
  let h = at(state, 7)
  // One pass does sixteen rounds and then turns the sixteen words into the next sixteen. `round`
  // is 0, 16, 32 and 48, which covers the 64 constants.
  for (let round = 0; ; round += 16) {
    // The first half of a round, gathered in `h`: the old h, the mix of e, the choice between f
    // and g by the bits of e, the constant and the message word. A sum of five 32-bit numbers is
    // exact in a double, so one `| 0` at the end is enough to wrap it.
    h =
      (h +
        (rotr(e, 6) ^ rotr(e, 11) ^ rotr(e, 25)) +
        (g ^ (e & (f ^ g))) +
        (ROUND_CONSTANTS[round + 0] as number) +
        w0) |
      0
    // Must come before the next line, while `h` holds only the first half of the round. This is
    // the new e.
    d = (d + h) | 0
    // The second half adds the mix of a and the majority of a, b and c, which makes `h` the new a.
    h = (h + (rotr(a, 2) ^ rotr(a, 13) ^ rotr(a, 22)) + ((a & b) | (c & (a | b)))) | 0
    // No values are moved between rounds; the names change roles instead. Here `h` stands for a,
    // `a` for b, `d` for e and `g` for h. Each round steps one name further, so neither the order
    // of the rounds nor the letters in them can be changed alone.
    g =
      (g +
        (rotr(d, 6) ^ rotr(d, 11) ^ rotr(d, 25)) +
        (f ^ (d & (e ^ f))) +
        (ROUND_CONSTANTS[round + 1] as number) +
        w1) |
      0
    c = (c + g) | 0
    g = (g + (rotr(h, 2) ^ rotr(h, 13) ^ rotr(h, 22)) + ((h & a) | (b & (h | a)))) | 0
    f =
      (f +
        (rotr(c, 6) ^ rotr(c, 11) ^ rotr(c, 25)) +
        (e ^ (c & (d ^ e))) +
        (ROUND_CONSTANTS[round + 2] as number) +
        w2) |
      0
    b = (b + f) | 0
    f = (f + (rotr(g, 2) ^ rotr(g, 13) ^ rotr(g, 22)) + ((g & h) | (a & (g | h)))) | 0
    e =
      (e +
        (rotr(b, 6) ^ rotr(b, 11) ^ rotr(b, 25)) +
        (d ^ (b & (c ^ d))) +
        (ROUND_CONSTANTS[round + 3] as number) +
        w3) |
      0
    a = (a + e) | 0
    e = (e + (rotr(f, 2) ^ rotr(f, 13) ^ rotr(f, 22)) + ((f & g) | (h & (f | g)))) | 0
    // After four rounds the halves have swapped: `e` to `h` play a to d, and `a` to `d` play e to
    // h.
    d =
      (d +
        (rotr(a, 6) ^ rotr(a, 11) ^ rotr(a, 25)) +
        (c ^ (a & (b ^ c))) +
        (ROUND_CONSTANTS[round + 4] as number) +
        w4) |
      0
    h = (h + d) | 0
    d = (d + (rotr(e, 2) ^ rotr(e, 13) ^ rotr(e, 22)) + ((e & f) | (g & (e | f)))) | 0
    c =
      (c +
        (rotr(h, 6) ^ rotr(h, 11) ^ rotr(h, 25)) +
        (b ^ (h & (a ^ b))) +
        (ROUND_CONSTANTS[round + 5] as number) +
        w5) |
      0
    g = (g + c) | 0
    c = (c + (rotr(d, 2) ^ rotr(d, 13) ^ rotr(d, 22)) + ((d & e) | (f & (d | e)))) | 0
    b =
      (b +
        (rotr(g, 6) ^ rotr(g, 11) ^ rotr(g, 25)) +
        (a ^ (g & (h ^ a))) +
        (ROUND_CONSTANTS[round + 6] as number) +
        w6) |
      0
    f = (f + b) | 0
    b = (b + (rotr(c, 2) ^ rotr(c, 13) ^ rotr(c, 22)) + ((c & d) | (e & (c | d)))) | 0
    a =
      (a +
        (rotr(f, 6) ^ rotr(f, 11) ^ rotr(f, 25)) +
        (h ^ (f & (g ^ h))) +
        (ROUND_CONSTANTS[round + 7] as number) +
        w7) |
      0
    e = (e + a) | 0
    a = (a + (rotr(b, 2) ^ rotr(b, 13) ^ rotr(b, 22)) + ((b & c) | (d & (b | c)))) | 0
    // After eight rounds every name has its first role again, so the same eight steps follow with
    // the words and constants 8 to 15.
    h =
      (h +
        (rotr(e, 6) ^ rotr(e, 11) ^ rotr(e, 25)) +
        (g ^ (e & (f ^ g))) +
        (ROUND_CONSTANTS[round + 8] as number) +
        w8) |
      0
    d = (d + h) | 0
    h = (h + (rotr(a, 2) ^ rotr(a, 13) ^ rotr(a, 22)) + ((a & b) | (c & (a | b)))) | 0
    g =
      (g +
        (rotr(d, 6) ^ rotr(d, 11) ^ rotr(d, 25)) +
        (f ^ (d & (e ^ f))) +
        (ROUND_CONSTANTS[round + 9] as number) +
        w9) |
      0
    c = (c + g) | 0
    g = (g + (rotr(h, 2) ^ rotr(h, 13) ^ rotr(h, 22)) + ((h & a) | (b & (h | a)))) | 0
    f =
      (f +
        (rotr(c, 6) ^ rotr(c, 11) ^ rotr(c, 25)) +
        (e ^ (c & (d ^ e))) +
        (ROUND_CONSTANTS[round + 10] as number) +
        w10) |
      0
    b = (b + f) | 0
    f = (f + (rotr(g, 2) ^ rotr(g, 13) ^ rotr(g, 22)) + ((g & h) | (a & (g | h)))) | 0
    e =
      (e +
        (rotr(b, 6) ^ rotr(b, 11) ^ rotr(b, 25)) +
        (d ^ (b & (c ^ d))) +
        (ROUND_CONSTANTS[round + 11] as number) +
        w11) |
      0
    a = (a + e) | 0
    e = (e + (rotr(f, 2) ^ rotr(f, 13) ^ rotr(f, 22)) + ((f & g) | (h & (f | g)))) | 0
    d =
      (d +
        (rotr(a, 6) ^ rotr(a, 11) ^ rotr(a, 25)) +
        (c ^ (a & (b ^ c))) +
        (ROUND_CONSTANTS[round + 12] as number) +
        w12) |
      0
    h = (h + d) | 0
    d = (d + (rotr(e, 2) ^ rotr(e, 13) ^ rotr(e, 22)) + ((e & f) | (g & (e | f)))) | 0
    c =
      (c +
        (rotr(h, 6) ^ rotr(h, 11) ^ rotr(h, 25)) +
        (b ^ (h & (a ^ b))) +
        (ROUND_CONSTANTS[round + 13] as number) +
        w13) |
      0
    g = (g + c) | 0
    c = (c + (rotr(d, 2) ^ rotr(d, 13) ^ rotr(d, 22)) + ((d & e) | (f & (d | e)))) | 0
    b =
      (b +
        (rotr(g, 6) ^ rotr(g, 11) ^ rotr(g, 25)) +
        (a ^ (g & (h ^ a))) +
        (ROUND_CONSTANTS[round + 14] as number) +
        w14) |
      0
    f = (f + b) | 0
    b = (b + (rotr(c, 2) ^ rotr(c, 13) ^ rotr(c, 22)) + ((c & d) | (e & (c | d)))) | 0
    a =
      (a +
        (rotr(f, 6) ^ rotr(f, 11) ^ rotr(f, 25)) +
        (h ^ (f & (g ^ h))) +
        (ROUND_CONSTANTS[round + 15] as number) +
        w15) |
      0
    e = (e + a) | 0
    a = (a + (rotr(b, 2) ^ rotr(b, 13) ^ rotr(b, 22)) + ((b & c) | (d & (b | c)))) | 0
    // The last sixteen words are used up, and a further pass would read behind the constants.
    if (round === 48) break
    // Each new word is the one sixteen places back, plus a mix of the one fifteen back, the one
    // seven back and a mix of the one two back. For word 16 these are words 0, 1, 9 and 14. The
    // words are signed, so the plain shifts must be `>>>`, which fills with zeros.
    w0 =
      (w0 + (rotr(w1, 7) ^ rotr(w1, 18) ^ (w1 >>> 3)) + w9 + (rotr(w14, 17) ^ rotr(w14, 19) ^ (w14 >>> 10))) |
      0
    w1 =
      (w1 +
        (rotr(w2, 7) ^ rotr(w2, 18) ^ (w2 >>> 3)) +
        w10 +
        (rotr(w15, 17) ^ rotr(w15, 19) ^ (w15 >>> 10))) |
      0
    // From here on new words feed later ones: word 18 needs word 16, which `w0` already holds. The
    // order from `w0` to `w15` must stay.
    w2 =
      (w2 + (rotr(w3, 7) ^ rotr(w3, 18) ^ (w3 >>> 3)) + w11 + (rotr(w0, 17) ^ rotr(w0, 19) ^ (w0 >>> 10))) | 0
    w3 =
      (w3 + (rotr(w4, 7) ^ rotr(w4, 18) ^ (w4 >>> 3)) + w12 + (rotr(w1, 17) ^ rotr(w1, 19) ^ (w1 >>> 10))) | 0
    w4 =
      (w4 + (rotr(w5, 7) ^ rotr(w5, 18) ^ (w5 >>> 3)) + w13 + (rotr(w2, 17) ^ rotr(w2, 19) ^ (w2 >>> 10))) | 0
    w5 =
      (w5 + (rotr(w6, 7) ^ rotr(w6, 18) ^ (w6 >>> 3)) + w14 + (rotr(w3, 17) ^ rotr(w3, 19) ^ (w3 >>> 10))) | 0
    w6 =
      (w6 + (rotr(w7, 7) ^ rotr(w7, 18) ^ (w7 >>> 3)) + w15 + (rotr(w4, 17) ^ rotr(w4, 19) ^ (w4 >>> 10))) | 0
    // The word seven back from word 23 is word 16, so this takes the new `w0`.
    w7 =
      (w7 + (rotr(w8, 7) ^ rotr(w8, 18) ^ (w8 >>> 3)) + w0 + (rotr(w5, 17) ^ rotr(w5, 19) ^ (w5 >>> 10))) | 0
    w8 =
      (w8 + (rotr(w9, 7) ^ rotr(w9, 18) ^ (w9 >>> 3)) + w1 + (rotr(w6, 17) ^ rotr(w6, 19) ^ (w6 >>> 10))) | 0
    w9 =
      (w9 + (rotr(w10, 7) ^ rotr(w10, 18) ^ (w10 >>> 3)) + w2 + (rotr(w7, 17) ^ rotr(w7, 19) ^ (w7 >>> 10))) |
      0
    w10 =
      (w10 +
        (rotr(w11, 7) ^ rotr(w11, 18) ^ (w11 >>> 3)) +
        w3 +
        (rotr(w8, 17) ^ rotr(w8, 19) ^ (w8 >>> 10))) |
      0
    w11 =
      (w11 +
        (rotr(w12, 7) ^ rotr(w12, 18) ^ (w12 >>> 3)) +
        w4 +
        (rotr(w9, 17) ^ rotr(w9, 19) ^ (w9 >>> 10))) |
      0
    w12 =
      (w12 +
        (rotr(w13, 7) ^ rotr(w13, 18) ^ (w13 >>> 3)) +
        w5 +
        (rotr(w10, 17) ^ rotr(w10, 19) ^ (w10 >>> 10))) |
      0
    w13 =
      (w13 +
        (rotr(w14, 7) ^ rotr(w14, 18) ^ (w14 >>> 3)) +
        w6 +
        (rotr(w11, 17) ^ rotr(w11, 19) ^ (w11 >>> 10))) |
      0
    w14 =
      (w14 +
        (rotr(w15, 7) ^ rotr(w15, 18) ^ (w15 >>> 3)) +
        w7 +
        (rotr(w12, 17) ^ rotr(w12, 19) ^ (w12 >>> 10))) |
      0
    // Word 31 needs words 16, 24 and 29, all made in this same pass; only its own old value is
    // from the pass before.
    w15 =
      (w15 +
        (rotr(w0, 7) ^ rotr(w0, 18) ^ (w0 >>> 3)) +
        w8 +
        (rotr(w13, 17) ^ rotr(w13, 19) ^ (w13 >>> 10))) |
      0
  }
  // Adds the result to the state from before the block. The sums need no `| 0`, since storing into
  // an Int32Array wraps them to 32 bits.
  state[0] = at(state, 0) + a
  state[1] = at(state, 1) + b
  state[2] = at(state, 2) + c
  state[3] = at(state, 3) + d
  state[4] = at(state, 4) + e
  state[5] = at(state, 5) + f
  state[6] = at(state, 6) + g
  state[7] = at(state, 7) + h
}

/** The state behind whole blocks, without any padding. */
export function sha256Midstate(bytes: Uint8Array): Int32Array {
  // No bytes at all pass too, and give the initial state.
  if (bytes.length % 64 !== 0) throw new Error('midstate needs whole blocks')
  // A fresh array for each call, because compressing changes it in place. Words from 0x80000000 up
  // become negative here, with the same bits.
  const state = Int32Array.from(INITIAL_STATE)
  for (let start = 0; start < bytes.length; start += 64)
    sha256Compress(state, Int32Array.from(wordsOf(bytes.subarray(start, start + 64))))
  // Whoever finishes the hash must count these bytes in the length that the padding holds.
  return state
}

/** Big-endian and unsigned. */
export function wordsOf(bytes: Uint8Array): number[] {
  // The offset matters: a subarray shares its parent's buffer, and without it every block would be
  // read from the buffer's start.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  // Only whole words come out: ten bytes give two, and the last two bytes are left out.
  return Array.from({ length: bytes.length / 4 }, (_, word) => view.getUint32(4 * word))
}

// Engines put a few small functions in place, and more would make it slower.
const at = (list: Int32Array, index: number) => list[index] as number
/**
 * The result is signed: `rotr(1, 1)` is -2147483648, the bits of 0x80000000. That does no harm in
 * sums that wrap to 32 bits.
 */
const rotr = (word: number, bits: number) => (word >>> bits) | (word << (32 - bits))
