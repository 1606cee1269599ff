import { FIELD_P } from '#core/privacy/poseidon2/field.ts'

import { fieldCode, LIMB_BITS, LIMB_MASK, LIMBS, SLOT_BYTES } from './fieldCode.ts'

/** `out` may be one of the operands. */
type Operation = (out: number, a: number, b: number) => void

const PAGE_BYTES = 65_536
const R = 1n << (LIMB_BITS * BigInt(LIMBS))

/** Field elements in numbered slots of one memory. A column is the number of its first slot. */
export type Slots = ReturnType<typeof openSlots>

export function openSlots() {
  const memory = new WebAssembly.Memory({ initial: 1 })
  const module = new WebAssembly.Module(fieldCode(FIELD_P))
  const { exports } = new WebAssembly.Instance(module, { field: { memory } })
  const { mul, add, sub, butterfly } = exports as Record<'mul' | 'add' | 'sub' | 'butterfly', Operation>
  let limbs = new Uint32Array(memory.buffer)
  let used = 0

  /** New slots hold zero. */
  function take(count: number): number {
    const first = used
    used += count
    const missing = used * SLOT_BYTES - memory.buffer.byteLength
    if (missing > 0) {
      memory.grow(Math.ceil(missing / PAGE_BYTES))
      limbs = new Uint32Array(memory.buffer)
    }
    return first
  }

  function setLimbs(slot: number, value: bigint): void {
    for (let i = 0; i < LIMBS; i++)
      limbs[slot * LIMBS + i] = Number((value >> (LIMB_BITS * BigInt(i))) & LIMB_MASK)
  }

  // Multiplying by R² takes an element into Montgomery form, by 1 out of it.
  const [intoForm, one, plain] = [take(1), take(1), take(1)]
  setLimbs(intoForm, R ** 2n % FIELD_P)
  setLimbs(one, 1n)
  const plainLimb = (i: number) => limbs[plain * LIMBS + i] ?? 0

  return {
    mul,
    add,
    sub,
    butterfly,
    take,
    set: (slot: number, reduced: bigint): void => {
      setLimbs(slot, reduced)
      mul(slot, slot, intoForm)
    },
    get: (slot: number): bigint => {
      mul(plain, slot, one)
      let value = 0n
      for (let i = LIMBS - 1; i >= 0; i--) value = (value << LIMB_BITS) | BigInt(plainLimb(i))
      return value
    },
    copy: (to: number, from: number, count = 1): void => {
      limbs.copyWithin(to * LIMBS, from * LIMBS, (from + count) * LIMBS)
    },
    /** As 32 big-endian bytes. Word i begins at bit 3i of limb i. */
    write: (slot: number, target: DataView, at: number): void => {
      mul(plain, slot, one)
      for (let i = 0; i < 8; i++)
        target.setUint32(at + 28 - 4 * i, (plainLimb(i) >>> (3 * i)) | (plainLimb(i + 1) << (29 - 3 * i)))
    },
  }
}
