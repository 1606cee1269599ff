import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { fromLittleEndian, toLittleEndian } from '#lib/bytes/littleEndian.ts'

// Poseidon2 over the Goldilocks field (width 12, rate 8) with Quantus's constants. It hashes public keys only, so it
// is not constant-time.
//
// Each unlock hashes 2,592 bytes for every account, and bigints would take longer for it than all other addresses. So an
// element stands in two places of a list, as `low + high * 2^32`, and both are only about 32 bits long.

const FIELD = 2n ** 64n - 2n ** 32n + 1n
const WIDTH = 12
const RATE = 8
const HALF = 2 ** 16
const WORD = 2 ** 32

type Elements = Float64Array

/** An ML-DSA key is far too long for an address, so an account is named by its 32-byte hash. */
export function quantusAccountId(publicKey: Uint8Array): Uint8Array {
  const bytes = concatBytes(publicKey, Uint8Array.of(1))
  const words = Array.from({ length: Math.ceil(bytes.length / 4) }, (_, at) =>
    Number(fromLittleEndian(bytes.subarray(at * 4, at * 4 + 4))),
  )
  words.push(1)
  const state = new Float64Array(2 * WIDTH)
  for (let start = 0; start < words.length; start += RATE) {
    for (const [at, word] of words.slice(start, start + RATE).entries()) add(state, 2 * at, word, 0)
    permute(state)
  }
  return concatBytes(...[0, 2, 4, 6].map((at) => toLittleEndian(valueAt(state, at), 8)))
}

function valueAt(state: Elements, at: number): bigint {
  const value = BigInt(state[at] ?? 0) + BigInt(state[at + 1] ?? 0) * BigInt(WORD)
  return ((value % FIELD) + FIELD) % FIELD
}

function permute(state: Elements): void {
  mix(state)
  for (const constants of FIRST) fullRound(state, constants)
  for (let at = 0; at < PARTIAL.length; at += 2) partialRound(state, PARTIAL[at] ?? 0, PARTIAL[at + 1] ?? 0)
  for (const constants of LAST) fullRound(state, constants)
}

function fullRound(state: Elements, constants: Elements): void {
  for (let at = 0; at < state.length; at += 2)
    addAndRaise(state, at, constants[at] ?? 0, constants[at + 1] ?? 0)
  mix(state)
}

function partialRound(state: Elements, low: number, high: number): void {
  addAndRaise(state, 0, low, high)
  let [lows, highs] = [0, 0]
  for (let at = 0; at < state.length; at += 2) {
    lows += state[at] ?? 0
    highs += state[at + 1] ?? 0
  }
  for (let at = 0; at < state.length; at += 2) {
    multiply(state, at, DIAGONAL[at] ?? 0, DIAGONAL[at + 1] ?? 0)
    add(state, at, lows, highs)
    shorten(state, at)
  }
}

/** The external matrix: circ(2, 3, 1, 1) on each group of four, then the groups' sum added to each. */
function mix(state: Elements): void {
  const sums = new Float64Array(8)
  for (let group = 0; group < state.length; group += 8) {
    for (const half of [group, group + 1]) {
      const [a, b, c, d] = [
        state[half] ?? 0,
        state[half + 2] ?? 0,
        state[half + 4] ?? 0,
        state[half + 6] ?? 0,
      ]
      const sum = a + b + c + d
      state[half] = sum + a + 2 * b
      state[half + 2] = sum + b + 2 * c
      state[half + 4] = sum + c + 2 * d
      state[half + 6] = sum + d + 2 * a
    }
    for (let at = 0; at < 8; at++) sums[at] = (sums[at] ?? 0) + (state[group + at] ?? 0)
  }
  for (let at = 0; at < state.length; at += 2) {
    add(state, at, sums[at % 8] ?? 0, sums[(at + 1) % 8] ?? 0)
    shorten(state, at)
  }
}

function add(state: Elements, at: number, low: number, high: number): void {
  state[at] = (state[at] ?? 0) + low
  state[at + 1] = (state[at + 1] ?? 0) + high
}

/** Adds a constant, then takes the seventh power. */
function addAndRaise(state: Elements, at: number, low: number, high: number): void {
  add(state, at, low, high)
  shorten(state, at)
  const [ownLow, ownHigh] = [state[at] ?? 0, state[at + 1] ?? 0]
  multiply(state, at, ownLow, ownHigh)
  multiply(state, at, ownLow, ownHigh)
  multiply(state, at, state[at] ?? 0, state[at + 1] ?? 0)
  multiply(state, at, ownLow, ownHigh)
}

/** Because 2^64 counts as 2^32 - 1 here, and 2^96 as -1, a product folds back onto four halves of a word. */
function multiply(state: Elements, at: number, low: number, high: number): void {
  const [ownLow, ownHigh] = [state[at] ?? 0, state[at + 1] ?? 0]
  const second = Math.floor(low / HALF)
  const first = low - second * HALF
  const fourth = Math.floor(high / HALF)
  const third = high - fourth * HALF
  const over = ownHigh * third
  const farOver = ownHigh * fourth
  let a = ownLow * first - over
  let b = ownLow * second - farOver
  let c = ownLow * third + ownHigh * first + over
  let d = ownLow * fourth + ownHigh * second + farOver
  // Carry: each half has at most 50 bits here, and passes its excess on to the next.
  const toB = Math.floor(a / HALF)
  b += toB
  const toC = Math.floor(b / HALF)
  c += toC
  const toD = Math.floor(c / HALF)
  d += toD
  const rest = Math.floor(d / HALF)
  a -= toB * HALF + rest
  b -= toC * HALF
  c -= toD * HALF - rest
  d -= rest * HALF
  state[at] = a + b * HALF
  state[at + 1] = c + d * HALF
  shorten(state, at)
}

/** To about 32 bits each. */
function shorten(state: Elements, at: number): void {
  const low = state[at] ?? 0
  const up = Math.floor(low / WORD)
  const high = (state[at + 1] ?? 0) + up
  const over = Math.floor(high / WORD)
  state[at] = low - up * WORD - over
  state[at + 1] = high - over * WORD + over
}

function elements(text: string): Elements {
  const digits = text.trim().split(/\s+/)
  return Float64Array.from(
    digits.flatMap((element) => [element.slice(8), element.slice(0, 8)]),
    (word) => parseInt(word, 16),
  )
}

function rounds(text: string): Elements[] {
  const all = elements(text)
  return Array.from({ length: all.length / (2 * WIDTH) }, (_, at) =>
    all.slice(at * 2 * WIDTH, (at + 1) * 2 * WIDTH),
  )
}

const FIRST = rounds(`
  c002e770975b1607 bca51a8dfe14593a 72938dfbe774f7f9 e4f2fe29e03234ac d5e0ba2f541b6449 ec33b868f3cc46c1
  486dcb55419d475a 6c1cb2a358cc24f1 e3f30d509a1436bb d9a64f068dca7c29 e59b3f57aabba1ae 2a3dd4505b478fdc
  ada1f8dc7676ed25 2711aa8b5509d516 4ae6acd0c9c92897 56eb3d6b5256d67a 1f7a9d55923bf51e 3600427d397a7f68
  e5076df75b72c3d0 fcd59aa12c6090ad cd895e8c68b57a9e 41df7ef9d730ae3e ee3e2b889abe977d d29bb7edbeb9c405
  7d5c08eef608e382 89ae889caaf0802c b35a8e976d2af617 db14234eafaf5173 78f04462d48b1c98 265293b0e47ce88a
  999a649b69b9d32f 64b0a186698e01d3 ee0b22d0dfae8bb8 4fd53e50ca04a7ee 5762bfe181f25047 f51593e2beb5e3bd
  1e5e2b5760e32477 622462a1f9aaaeed aa284b3ecdb222ae 63c8e72f542bf3fc 3ba588cacb43b5e0 23eda6f3c99150dd
  aad3bea4baac9a5a e9da8d699b94184a cdb13f4cd93e024c 902cbd0956f655e3 5b4e40ffc759532f de795c20a2357af7
`)

const PARTIAL = elements(`
  97f7798a784ad863 d1d2bf082f60d4f0 69a377a79f9ad206 a9d06906a3858e24 295275001eede5b5 5874e441117bd746
  8a084bbba8ed86cc 3defd7645cde6425 3998cfe6871cc137 3e52ef8bca48314a 964a209f85dc9ecc 3fcc9ee82cc4577e
  8e79b4a5d0096d6d 8492362ad2392556 ee72f470262574d6 1e0e18496da2444a 0f3a74bf215eaac6 1b061b76a1c0ded3
  192c42d86803d7a6 f6d49ff997ae0260 3ec372e7a0fa3786 5538cdf4f23445d3
`)

const LAST = rounds(`
  7b72c539e0ea4c6e 144573dae2ce9976 802028b68f35fc88 6d36c5022c4fe7c2 a205d0ffa9b9def3 f6e7e38b1ea6ba2f
  34f7909ae5258d64 b0464d9d77b97fca 64ddb9d5de7e00a6 0ed0d75c27975d97 1cbb36f11127338b 6673e505cfd0b6ba
  605f902830872e01 3fd5eb927e95fe4f e81025b5a24c69cd f7d0ce75de23f74e f39942b6a8585089 6d808a08f7b71df6
  f8806b6588f49a8b 57df2d8c2a32107a 16e7c2074d654a2d 213de241fcf33835 b0f2b8905a0976f6 d8e3cf2bbd355417
  e498691679d9330f 763b45d2a3821b28 0908bf65eb0a1f0d 7691eb2d194b24f4 0e43551233ae13b2 93c393dbfc2fe76f
  98f607485d48cdea e3d95f30309819c0 1ef581a93eaf6acf 0b24c1b7a030fca4 624370be5670b327 5f1e28615a11e486
  fe04051f909e042b 7257e5b147fd3803 e6ae134bb82f2e78 5711fd5cf4784511 f83a42660c08c0bc 2cd8c96d9a3ce855
  7d2ffb1bb0e17271 85ae1528caea3811 52a345d5c7adb0b8 504c4c51f3faee94 bce34a649cfccaf9 e0a3389266fb6dc9
`)

const DIAGONAL = elements(`
  c3b6c08e23ba9300 d84b5de94a324fb6 0d0c371c5b35b84f 7964f570e7188037 5daf18bbd996604b 6743bc47b9595257
  5528b9362c59bb70 ac45e25b7127b68b a2077d7dfbb606b5 f3faac6faee378ae 0c6388b51545e883 d27dbb6944917b60
`)
