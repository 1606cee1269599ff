// SHA-256's inner function (FIPS 180-4), for searches that hash the same beginning millions of times. All rounds of one pass
// are written out and the message stays in local variables: that makes it four times as fast as a loop over arrays.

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
  let a = at(state, 0)
  let b = at(state, 1)
  let c = at(state, 2)
  let d = at(state, 3)
  let e = at(state, 4)
  let f = at(state, 5)
  let g = at(state, 6)
  let h = at(state, 7)
  for (let round = 0; ; round += 16) {
    h =
      (h + rotr(e ^ rotr(e ^ rotr(e, 14), 5), 6) + choose(e, f, g) + at(ROUND_CONSTANTS, round + 0) + w0) | 0
    d = (d + h) | 0
    h = (h + rotr(a ^ rotr(a ^ rotr(a, 9), 11), 2) + majority(a, b, c)) | 0
    g =
      (g + rotr(d ^ rotr(d ^ rotr(d, 14), 5), 6) + choose(d, e, f) + at(ROUND_CONSTANTS, round + 1) + w1) | 0
    c = (c + g) | 0
    g = (g + rotr(h ^ rotr(h ^ rotr(h, 9), 11), 2) + majority(h, a, b)) | 0
    f =
      (f + rotr(c ^ rotr(c ^ rotr(c, 14), 5), 6) + choose(c, d, e) + at(ROUND_CONSTANTS, round + 2) + w2) | 0
    b = (b + f) | 0
    f = (f + rotr(g ^ rotr(g ^ rotr(g, 9), 11), 2) + majority(g, h, a)) | 0
    e =
      (e + rotr(b ^ rotr(b ^ rotr(b, 14), 5), 6) + choose(b, c, d) + at(ROUND_CONSTANTS, round + 3) + w3) | 0
    a = (a + e) | 0
    e = (e + rotr(f ^ rotr(f ^ rotr(f, 9), 11), 2) + majority(f, g, h)) | 0
    d =
      (d + rotr(a ^ rotr(a ^ rotr(a, 14), 5), 6) + choose(a, b, c) + at(ROUND_CONSTANTS, round + 4) + w4) | 0
    h = (h + d) | 0
    d = (d + rotr(e ^ rotr(e ^ rotr(e, 9), 11), 2) + majority(e, f, g)) | 0
    c =
      (c + rotr(h ^ rotr(h ^ rotr(h, 14), 5), 6) + choose(h, a, b) + at(ROUND_CONSTANTS, round + 5) + w5) | 0
    g = (g + c) | 0
    c = (c + rotr(d ^ rotr(d ^ rotr(d, 9), 11), 2) + majority(d, e, f)) | 0
    b =
      (b + rotr(g ^ rotr(g ^ rotr(g, 14), 5), 6) + choose(g, h, a) + at(ROUND_CONSTANTS, round + 6) + w6) | 0
    f = (f + b) | 0
    b = (b + rotr(c ^ rotr(c ^ rotr(c, 9), 11), 2) + majority(c, d, e)) | 0
    a =
      (a + rotr(f ^ rotr(f ^ rotr(f, 14), 5), 6) + choose(f, g, h) + at(ROUND_CONSTANTS, round + 7) + w7) | 0
    e = (e + a) | 0
    a = (a + rotr(b ^ rotr(b ^ rotr(b, 9), 11), 2) + majority(b, c, d)) | 0
    h =
      (h + rotr(e ^ rotr(e ^ rotr(e, 14), 5), 6) + choose(e, f, g) + at(ROUND_CONSTANTS, round + 8) + w8) | 0
    d = (d + h) | 0
    h = (h + rotr(a ^ rotr(a ^ rotr(a, 9), 11), 2) + majority(a, b, c)) | 0
    g =
      (g + rotr(d ^ rotr(d ^ rotr(d, 14), 5), 6) + choose(d, e, f) + at(ROUND_CONSTANTS, round + 9) + w9) | 0
    c = (c + g) | 0
    g = (g + rotr(h ^ rotr(h ^ rotr(h, 9), 11), 2) + majority(h, a, b)) | 0
    f =
      (f + rotr(c ^ rotr(c ^ rotr(c, 14), 5), 6) + choose(c, d, e) + at(ROUND_CONSTANTS, round + 10) + w10) |
      0
    b = (b + f) | 0
    f = (f + rotr(g ^ rotr(g ^ rotr(g, 9), 11), 2) + majority(g, h, a)) | 0
    e =
      (e + rotr(b ^ rotr(b ^ rotr(b, 14), 5), 6) + choose(b, c, d) + at(ROUND_CONSTANTS, round + 11) + w11) |
      0
    a = (a + e) | 0
    e = (e + rotr(f ^ rotr(f ^ rotr(f, 9), 11), 2) + majority(f, g, h)) | 0
    d =
      (d + rotr(a ^ rotr(a ^ rotr(a, 14), 5), 6) + choose(a, b, c) + at(ROUND_CONSTANTS, round + 12) + w12) |
      0
    h = (h + d) | 0
    d = (d + rotr(e ^ rotr(e ^ rotr(e, 9), 11), 2) + majority(e, f, g)) | 0
    c =
      (c + rotr(h ^ rotr(h ^ rotr(h, 14), 5), 6) + choose(h, a, b) + at(ROUND_CONSTANTS, round + 13) + w13) |
      0
    g = (g + c) | 0
    c = (c + rotr(d ^ rotr(d ^ rotr(d, 9), 11), 2) + majority(d, e, f)) | 0
    b =
      (b + rotr(g ^ rotr(g ^ rotr(g, 14), 5), 6) + choose(g, h, a) + at(ROUND_CONSTANTS, round + 14) + w14) |
      0
    f = (f + b) | 0
    b = (b + rotr(c ^ rotr(c ^ rotr(c, 9), 11), 2) + majority(c, d, e)) | 0
    a =
      (a + rotr(f ^ rotr(f ^ rotr(f, 14), 5), 6) + choose(f, g, h) + at(ROUND_CONSTANTS, round + 15) + w15) |
      0
    e = (e + a) | 0
    a = (a + rotr(b ^ rotr(b ^ rotr(b, 9), 11), 2) + majority(b, c, d)) | 0
    if (round === 48) break
    w0 =
      (w0 + (rotr(w1, 7) ^ rotr(w1, 18) ^ (w1 >>> 3)) + w9 + (rotr(w14, 17) ^ rotr(w14, 19) ^ (w14 >>> 10))) |
      0
    w1 =
      (w1 +
        (rotr(w2, 7) ^ rotr(w2, 18) ^ (w2 >>> 3)) +
        w10 +
        (rotr(w15, 17) ^ rotr(w15, 19) ^ (w15 >>> 10))) |
      0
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
    w15 =
      (w15 +
        (rotr(w0, 7) ^ rotr(w0, 18) ^ (w0 >>> 3)) +
        w8 +
        (rotr(w13, 17) ^ rotr(w13, 19) ^ (w13 >>> 10))) |
      0
  }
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
  if (bytes.length % 64 !== 0) throw new Error('midstate needs whole blocks')
  const state = Int32Array.from(INITIAL_STATE)
  for (let start = 0; start < bytes.length; start += 64)
    sha256Compress(state, Int32Array.from(wordsOf(bytes.subarray(start, start + 64))))
  return state
}

/** Big-endian and unsigned. */
export function wordsOf(bytes: Uint8Array): number[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  return Array.from({ length: bytes.length / 4 }, (_, word) => view.getUint32(4 * word))
}

// So small that engines put them in place.
const at = (list: Int32Array, index: number) => list[index] as number
const rotr = (word: number, bits: number) => (word >>> bits) | (word << (32 - bits))
const choose = (e: number, f: number, g: number) => g ^ (e & (f ^ g))
const majority = (a: number, b: number, c: number) => (a & b) | (c & (a | b))
