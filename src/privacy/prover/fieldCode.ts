// WebAssembly that multiplies, adds and subtracts modulo a prime of up to 254 bits, assembled when it is first needed: six
// times as fast as big integers, for a few kilobytes. An element is nine limbs of 29 bits in Montgomery form, so that the
// columns of a product fit 64 bits without carries. No instruction branches on a value.

export const LIMBS = 9
export const LIMB_BITS = 29n
export const LIMB_MASK = (1n << LIMB_BITS) - 1n
export const SLOT_BYTES = 4 * LIMBS

type Code = readonly number[]

/** Signed LEB128. */
function leb(value: bigint | number): number[] {
  const low = Number(BigInt(value) & 127n)
  const rest = BigInt(value) >> 7n
  return rest === (low & 64 ? -1n : 0n) ? [low] : [low | 128, ...leb(rest)]
}

const list = (items: readonly Code[]): Code => [...leb(items.length), ...items.flat()]
const sized = (code: Code): Code => [...leb(code.length), ...code]
const text = (name: string): Code => sized([...new TextEncoder().encode(name)])
const section = (id: number, items: readonly Code[]): Code => [id, ...sized(list(items))]
const eachLimb = (make: (i: number) => Code): Code => Array.from({ length: LIMBS }, (_, i) => make(i)).flat()

const constant = (value: bigint): Code => [0x42, ...leb(value)]
const get = (local: number): Code => [0x20, local]
const set = (local: number, value: Code): Code => [...value, 0x21, local]
const plus = (a: Code, b: Code): Code => [...a, ...b, 0x7c]
const minus = (a: Code, b: Code): Code => [...a, ...b, 0x7d]
const times = (a: Code, b: Code): Code => [...a, ...b, 0x7e]
const and = (a: Code, b: Code): Code => [...a, ...b, 0x83]
const shifted = (a: Code, bits: bigint): Code => [...a, ...constant(bits), 0x87]
const lowest = (a: Code): Code => and(a, constant(LIMB_MASK))
const carry = (a: Code): Code => shifted(a, LIMB_BITS)
const load = (address: number, i: number): Code => [...get(address), 0x35, 2, i * 4]
const store = (address: number, i: number, value: Code): Code => [...get(address), ...value, 0x3e, 2, i * 4]

// The three arguments, then the locals.
const [OUT, A, B, DIGIT, FACTOR, CARRY, COLUMN] = [0, 1, 2, 3, 4, 5, 6] as const
const RIGHT = COLUMN + 2 * LIMBS
const END = RIGHT + LIMBS

/**
 * Exports `mul`, `add` and `sub` of (out, a, b), numbers of elements in the imported `field.memory`, and the `butterfly` of
 * a transform, which replaces `out` and `a` by out + a·b and out − a·b.
 */
export function fieldCode(p: bigint): Uint8Array<ArrayBuffer> {
  const modulus = (i: number) => constant((p >> (LIMB_BITS * BigInt(i))) & LIMB_MASK)
  // Newton's iteration doubles the digits that are right.
  let inverse = 1n
  for (let bits = 1n; bits < LIMB_BITS; bits *= 2n) inverse = (inverse * (2n - p * inverse)) & LIMB_MASK

  const accumulate = (at: number, value: Code) => set(COLUMN + at, plus(get(COLUMN + at), value))
  /** Puts the residue of a value between −p and p, which is given by limbs of any size and sign. */
  const reduce = (limb: (i: number) => Code, put: (i: number, value: Code) => Code) => [
    ...eachLimb((i) => set(COLUMN + i, i === 0 ? limb(0) : plus(limb(i), carry(get(COLUMN + i - 1))))),
    ...set(FACTOR, shifted(get(COLUMN + LIMBS - 1), 63n)),
    ...set(CARRY, constant(0n)),
    ...eachLimb((i) => [
      ...set(CARRY, plus(plus(lowest(get(COLUMN + i)), and(modulus(i), get(FACTOR))), carry(get(CARRY)))),
      ...put(i, lowest(get(CARRY))),
    ]),
  ]
  const into = (address: number) => (i: number, value: Code) => store(address, i, value)
  const sum = (a: Code, b: Code, i: number) => minus(plus(a, b), modulus(i))
  /** Multiplies A and B, digit by digit. */
  const product = (put: (i: number, value: Code) => Code) => [
    ...eachLimb((j) => set(RIGHT + j, load(B, j))),
    ...eachLimb((i) => [
      ...set(DIGIT, load(A, i)),
      ...eachLimb((j) => accumulate(i + j, times(get(DIGIT), get(RIGHT + j)))),
      ...set(FACTOR, lowest(times(get(COLUMN + i), constant(-inverse & LIMB_MASK)))),
      ...eachLimb((j) => accumulate(i + j, times(get(FACTOR), modulus(j)))),
      ...accumulate(i + 1, carry(get(COLUMN + i))),
    ]),
    ...reduce((i) => minus(get(COLUMN + LIMBS + i), modulus(i)), put),
  ]
  const functions = Object.entries({
    mul: product(into(OUT)),
    add: reduce((i) => sum(load(A, i), load(B, i), i), into(OUT)),
    sub: reduce((i) => minus(load(A, i), load(B, i)), into(OUT)),
    butterfly: [
      ...product((i, value) => set(RIGHT + i, value)),
      ...reduce((i) => minus(load(OUT, i), get(RIGHT + i)), into(A)),
      ...reduce((i) => sum(load(OUT, i), get(RIGHT + i), i), into(OUT)),
    ],
  })

  const locals = list([[END - DIGIT, 0x7e]])
  const numbersToAddresses = [OUT, A, B].flatMap((slot) => set(slot, [...get(slot), 0x41, SLOT_BYTES, 0x6c]))
  return Uint8Array.from([
    ...new TextEncoder().encode('\0asm\u0001\0\0\0'),
    ...section(1, [[0x60, 3, 0x7f, 0x7f, 0x7f, 0]]),
    ...section(2, [[...text('field'), ...text('memory'), 2, 0, 0]]),
    ...section(
      3,
      functions.map(() => [0]),
    ),
    ...section(
      7,
      functions.map(([name], i) => [...text(name), 0, i]),
    ),
    ...section(
      10,
      functions.map(([, body]) => sized([...locals, ...numbersToAddresses, ...body, 0x0b])),
    ),
  ])
}
