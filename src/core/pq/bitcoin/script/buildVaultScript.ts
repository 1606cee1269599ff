// The witness script of one vault key. It lays a pool of commitments on the stack, lets the spender's index numbers pick the
// revealed entries, and checks four signatures for each position and one ordinary signature. The four hold for a short
// puzzle signature only in the few transactions that fit the owner's secrets.

import {
  type PqsbLayout,
  layoutOpCount,
  MAX_SCRIPT_OPS,
  validateLayout,
} from '#core/pq/bitcoin/layouts/PqsbLayout.ts'
import { type PqsbTags, scheduleShape } from '#core/pq/bitcoin/layouts/schedule.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { OP } from './opcodes.ts'
import { countOps, pushData, pushNumber } from './scriptCode.ts'

/** The largest witness script that nodes relay. */
export const MAX_RELAYED_SCRIPT_BYTES = 3600

/** `commitments` in entry order, 20 bytes each; `ordinaryKey` compressed. */
export function buildVaultScript(
  commitments: readonly Uint8Array[],
  ordinaryKey: Uint8Array,
  layout: PqsbLayout,
): Uint8Array {
  validateLayout(layout)
  if (commitments.length !== layout.commitments) throw new Error('wrong number of commitments')
  if (!commitments.every(({ length }) => length === 20)) throw new Error('a commitment is 20 bytes')
  if (ordinaryKey.length !== 33 || (ordinaryKey[0] !== 2 && ordinaryKey[0] !== 3))
    throw new Error('the ordinary key must be a compressed public key')

  const writer = new VaultScriptWriter(commitments, witnessNames(layout))
  if (layout.tags) writeTaggedLookups(writer, layout.tags)
  else writePinnedLookups(writer, layout)
  writer.dropPool()
  layout.lengths.forEach((length) => writer.add(...signatureChecks(length)))
  writer.add(pushData(ordinaryKey), OP.CHECKSIG)

  const script = writer.done()
  const ops = countOps(script)
  if (ops !== layoutOpCount(layout)) throw new Error('internal: operation count differs from the formula')
  if (ops > MAX_SCRIPT_OPS) throw new Error(`more than ${MAX_SCRIPT_OPS} counted operations`)
  if (script.length > MAX_RELAYED_SCRIPT_BYTES)
    throw new Error('witness script above the 3,600-byte relay limit')
  return script
}

/** What a spend's witness lays on the stack, the bottom first. */
function witnessNames({ lengths, pins, tags }: PqsbLayout): string[] {
  const positions = lengths.map((_, at) => [
    ...(at < pins ? [`tag${at}`] : []),
    `T${at}`,
    `A${at}`,
    `S${at}`,
    `B${at}`,
    `idx${at}`,
  ])
  const groupTags = tags ? scheduleShape(tags).copies.map((_, group) => `gtag${group}`) : []
  return ['sig', ...groupTags, ...positions.toReversed().flat()]
}

function writePinnedLookups(writer: VaultScriptWriter, { lengths, pins }: PqsbLayout): void {
  for (const at of lengths.keys()) {
    if (at < pins) writer.copy(`idx${at}`)
    else writer.take(`idx${at}`)
    writer.rollFromPool()
    writer.copy(`S${at}`)
    writer.verifyHash(OP.HASH160)
    if (at >= pins) continue
    // The same number, moved on by the position's own, picks the tag.
    writer.take(`idx${at}`)
    if (at > 0) writer.add(pushNumber(at), OP.ADD)
    writer.rollFromPool()
    writer.take(`tag${at}`)
    writer.verifyHash(OP.RIPEMD160)
  }
}

const JOINS: Readonly<Record<string, readonly number[]>> = {
  2: [OP.DUP2, OP.SUB, OP.ABS],
  3: [OP.DUP3, OP.SUB, OP.ADD],
  4: [OP.DUP3, OP.SUB, OP.SUB],
}

function writeTaggedLookups(writer: VaultScriptWriter, tags: PqsbTags): void {
  const { events, copies } = scheduleShape(tags)
  for (const event of events) {
    if (event.type === 'T') {
      for (const position of copies[event.group] ?? []) writer.take(`idx${position}`)
      writer.addOneItem(...(JOINS[tags.joins.charAt(event.group)] ?? []))
      writer.rollFromPool()
      writer.take(`gtag${event.group}`)
      writer.verifyHash(OP.RIPEMD160)
    } else {
      // A group's index numbers lie on top already, the last copy first.
      if (event.type === 'f') writer.take(`idx${event.position}`)
      writer.rollFromPool()
      writer.copy(`S${event.position}`)
      writer.verifyHash(OP.HASH160)
    }
  }
}

/** S under A and T under B, and after the separator, which changes the hash, S under B and T under A. */
function signatureChecks(length: number): (number | Uint8Array)[] {
  const copyFourth = [pushNumber(3), OP.PICK]
  const withLength = [OP.SIZE, pushNumber(length), OP.EQUALVERIFY]
  const before = [OP.OVER, ...copyFourth, OP.CHECKSIGVERIFY, ...copyFourth, ...withLength, OP.OVER]
  return [...before, OP.CHECKSIGVERIFY, OP.CODESEPARATOR, OP.CHECKSIGVERIFY, OP.CHECKSIGVERIFY]
}

/** Writes the script and knows how deep each named witness item lies at every moment. */
class VaultScriptWriter {
  readonly #parts: Uint8Array[]
  readonly #named: string[]
  /** Commitments that are left. */
  #pool: number
  /** Items above the pool. */
  #held = 0

  constructor(commitments: readonly Uint8Array[], named: string[]) {
    this.#parts = commitments.map(pushData).reverse()
    this.#named = named
    this.#pool = commitments.length
  }

  add(...parts: readonly (number | Uint8Array)[]): void {
    this.#parts.push(...parts.map((part) => (typeof part === 'number' ? Uint8Array.of(part) : part)))
  }

  /** For operations that leave one item more than they found. */
  addOneItem(...parts: readonly (number | Uint8Array)[]): void {
    this.add(...parts)
    this.#held += 1
  }

  copy(name: string): void {
    this.addOneItem(pushNumber(this.#depthOf(name)), OP.PICK)
  }

  take(name: string): void {
    this.addOneItem(pushNumber(this.#depthOf(name)), OP.ROLL)
    this.#named.splice(this.#named.indexOf(name), 1)
  }

  /** The number on top makes way for the commitment that deep. */
  rollFromPool(): void {
    this.add(OP.ROLL)
    this.#pool -= 1
  }

  /** The item on top must hash to the commitment below it. Both go. */
  verifyHash(hash: number): void {
    this.add(hash, OP.EQUALVERIFY)
    this.#held -= 2
  }

  dropPool(): void {
    if (this.#held !== 0) throw new Error('internal: items left above the pool')
    for (let pairs = this.#pool >> 1; pairs > 0; pairs--) this.add(OP.DROP2)
    if (this.#pool % 2 === 1) this.add(OP.DROP)
  }

  done(): Uint8Array {
    return concatBytes(...this.#parts)
  }

  #depthOf(name: string): number {
    const at = this.#named.indexOf(name)
    if (at === -1) throw new Error(`internal: ${name} is not on the stack`)
    return this.#held + this.#pool + this.#named.length - 1 - at
  }
}
