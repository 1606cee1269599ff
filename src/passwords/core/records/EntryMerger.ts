import { compareText, digestOf } from '#passwords/core/formats.ts'

import type { VaultRecord } from './VaultRecord.ts'

export interface EntryVersion {
  readonly op: 'put' | 'del'
  readonly rev: number
  readonly writer: string
  readonly ts: number
  readonly body: Uint8Array
  readonly sha: string
  readonly epoch: number
  /** In which it first landed: anybody who has the key can post it again. */
  block: number | undefined
  /** Written under an epoch key that lost a collision. */
  sup: boolean
}

export interface EntryRecord {
  readonly folder: string
  readonly id: string
  readonly current: EntryVersion
  /** The versions that lost, newest first. */
  readonly history: readonly EntryVersion[]
}

const HISTORY_CAP = 20

/** Every item's versions. Devices that have applied the same records, in whatever order, hold the same. */
export class EntryMerger {
  readonly #folders = new Map<string, { maxRev: number; items: Map<string, EntryRecord> }>()

  /** Whether the record's version became the current one. */
  apply(record: VaultRecord, block?: number, { sup = false } = {}): boolean {
    const { op, folder, id, rev, writer, ts, body, epoch } = record
    if (op === 'folder') throw new Error('folder records are not entries')
    const version: EntryVersion = { op, rev, writer, ts, body, sha: digestOf(body), epoch, block, sup }
    const known = this.#folders.get(folder) ?? { maxRev: 0, items: new Map() }
    known.maxRev = Math.max(known.maxRev, rev)
    this.#folders.set(folder, known)

    const versions = versionsOf(this.get(folder, id))
    const same = versions.find((one) => newestFirst(one, version) === 0)
    if (same) {
      if (block !== undefined) same.block = Math.min(same.block ?? block, block)
      return false
    }
    this.#keep(folder, id, [...versions, version].toSorted(newestFirst))
    return this.get(folder, id)?.current === version
  }

  maxRev(folder: string): number {
    return this.#folders.get(folder)?.maxRev ?? 0
  }

  get(folder: string, id: string): EntryRecord | undefined {
    return this.#folders.get(folder)?.items.get(id)
  }

  /** In each folder that has the item, or had it. */
  copies(id: string): EntryRecord[] {
    return [...this.#folders.values()].flatMap(({ items }) => items.get(id) ?? [])
  }

  all(folder?: string): EntryRecord[] {
    const folders = folder === undefined ? [...this.#folders.keys()] : [folder]
    return folders.flatMap((id) => [...(this.#folders.get(id)?.items.values() ?? [])])
  }

  /** Without the deleted items. */
  live(folder?: string): EntryRecord[] {
    return this.all(folder).filter(({ current }) => current.op === 'put')
  }

  /** Answers with the number of versions removed. */
  prune(folder: string, isDropped: (version: EntryVersion) => boolean): number {
    let removed = 0
    for (const item of this.all(folder)) {
      const versions = versionsOf(item)
      const kept = versions.filter((version) => !isDropped(version))
      removed += versions.length - kept.length
      if (kept.length < versions.length) this.#keep(folder, item.id, kept)
    }
    return removed
  }

  clear(): void {
    this.#folders.clear()
  }

  #keep(folder: string, id: string, [current, ...history]: readonly EntryVersion[]): void {
    const items = this.#folders.get(folder)?.items
    if (current) items?.set(id, { folder, id, current, history: history.slice(0, HISTORY_CAP) })
    else items?.delete(id)
  }
}

export const versionsOf = (item: EntryRecord | undefined): EntryVersion[] =>
  item ? [item.current, ...item.history] : []

/** A total order; zero only for the same version, so a replayed record changes nothing. */
function newestFirst(a: EntryVersion, b: EntryVersion): number {
  return (
    b.rev - a.rev ||
    b.ts - a.ts ||
    b.epoch - a.epoch ||
    compareText(b.writer, a.writer) ||
    compareText(b.sha, a.sha) ||
    Number(a.sup) - Number(b.sup)
  )
}
