import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { type Cell, CellBuilder, bitsOf, cellRecord } from './cell.ts'

// How cells travel: each once, and every cell before those that it refers to.

const MAGIC = 0xb5ee9c72
const HAS_INDEX = 0b1000_0000
const INDEX_SIZE = 0b111
const REFS = 0b111

export function encodeBagOfCells(root: Cell): Uint8Array {
  const cells = inOrder(root)
  const places = new Map(cells.map(({ hash }, place) => [bytesToHex(hash), place]))
  const size = bytesFor(cells.length)
  const place = (cell: Cell) =>
    new ByteWriter('big').uint(places.get(bytesToHex(cell.hash)) ?? 0, size).done()
  const records = concatBytes(...cells.flatMap((cell) => [cellRecord(cell), ...cell.refs.map(place)]))
  const offsetSize = bytesFor(records.length)
  return (
    new ByteWriter('big')
      .u32(MAGIC)
      .u8(size)
      .u8(offsetSize)
      .uint(cells.length, size)
      // One root, no absent cells.
      .uint(1, size)
      .uint(0, size)
      .uint(records.length, offsetSize)
      .uint(0, size)
      .bytes(records)
      .done()
  )
}

/** The root first. */
function inOrder(root: Cell): Cell[] {
  const seen = new Set<string>()
  const ended: Cell[] = []
  const visit = (cell: Cell) => {
    const name = bytesToHex(cell.hash)
    if (seen.has(name)) return
    seen.add(name)
    for (const ref of cell.refs.toReversed()) visit(ref)
    ended.push(cell)
  }
  visit(root)
  return ended.reverse()
}

function bytesFor(value: number): number {
  return Math.ceil(value.toString(16).length / 2)
}

/** The first root. Its checksum, where there is one, guards against noise on a wire and is not looked at. */
export function decodeBagOfCells(bag: Uint8Array): Cell {
  const reader = new ByteReader(bag, 'big')
  if (reader.left < 4 || reader.u32() !== MAGIC) throw new Error('bad BOC magic')
  const flags = reader.u8()
  const size = flags & INDEX_SIZE
  const offsetSize = reader.u8()
  const number = (length: number) => Number(reader.uint(length))
  const count = number(size)
  const rootCount = number(size)
  // Absent cells, and the size of all.
  reader.bytes(size + offsetSize)
  const root = number(size)
  reader.bytes((rootCount - 1) * size)
  if (flags & HAS_INDEX) reader.bytes(count * offsetSize)
  const records: CellRecord[] = []
  for (let left = count; left > 0; left--) records.push(readRecord(reader, size))
  return cellsOf(records)[root] ?? noCell()
}

interface CellRecord {
  bits: readonly number[]
  places: readonly number[]
}

function readRecord(reader: ByteReader, size: number): CellRecord {
  const first = reader.u8()
  // The higher bits mark cells that are hashed in other ways.
  if (first > REFS) throw new Error('Only ordinary TON cells can be read.')
  const halves = reader.u8()
  const bits = bitsOf(reader.bytes(Math.ceil(halves / 2)))
  if (halves % 2 === 1) bits.length = Math.max(0, bits.lastIndexOf(1))
  return { bits, places: Array.from({ length: first }, () => Number(reader.uint(size))) }
}

/** From the last one on, since every cell refers to later ones only. */
function cellsOf(records: readonly CellRecord[]): readonly Cell[] {
  const cells: Cell[] = []
  for (const [place, { bits, places }] of [...records.entries()].toReversed()) {
    const builder = new CellBuilder().inline({ bits, refs: [] })
    for (const ref of places) builder.ref(cells[ref] ?? noCell())
    cells[place] = builder.done()
  }
  return cells
}

function noCell(): never {
  throw new Error('A TON cell refers to one that is not there.')
}
