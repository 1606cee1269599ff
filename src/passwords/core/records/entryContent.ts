// An item's body: the entry, and for each field that its writer left alone, which record had changed it last. Devices
// that change different fields of one item, without knowing of each other, both keep their change.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { attempt } from '#lib/attempt.ts'
import { groupBy } from '#lib/groupBy.ts'
import { isRecord } from '#lib/isRecord.ts'
import { isWhole, jsonBytes, parseJson } from '#passwords/core/formats.ts'

import { type Entry, ENTRY_KEYS, validateEntry } from './entry.ts'
import { type EntryRecord, type EntryVersion, versionsOf } from './EntryMerger.ts'
import { MAX_SIGNED_BODY, type VaultRecord } from './VaultRecord.ts'

/** Revision and time of the record that gave a field its value. */
type Stamp = Pick<VaultRecord, 'rev' | 'ts'>
type Stamps = Readonly<Record<keyof Entry, Stamp>>
type Version = Pick<VaultRecord, 'op' | 'body' | 'rev' | 'ts'>

export interface EntryContent {
  readonly entry: Entry
  readonly changed: Stamps
}

export interface MergedEntry extends EntryContent {
  /** The versions that its fields come from, the current one first. */
  readonly sources: readonly EntryVersion[]
}

const decoded = new WeakMap<Version, EntryContent | undefined>()
const merged = new WeakMap<EntryRecord, MergedEntry | undefined>()

/** `kept` are the fields that it doesn't change. Held to a signed record's limit, so that its folder can always be shared. */
export function encodeEntry(entry: Entry, kept: Partial<Stamps> = {}): Uint8Array {
  const known = ENTRY_KEYS.flatMap((key) => (kept[key] ? [{ key, ...kept[key] }] : []))
  const groups = [...groupBy(known, ({ rev, ts }) => `${rev} ${ts}`).values()]
  const since = groups.map((group) => [group[0].rev, group[0].ts, ...group.map(({ key }) => key)])
  if (!fits(entry))
    throw new KovraFault('itemTooLarge', 'this item is too large; shorten its notes or fields')
  const body = jsonBytes({ ...entry, since })
  return since.length > 0 && body.length <= MAX_SIGNED_BODY ? body : jsonBytes(entry)
}

/** Whatever an item reads like can be written again, or nobody's folder could be shared any more. */
const fits = (entry: Entry): boolean => jsonBytes(entry).length <= MAX_SIGNED_BODY

/** As this version alone has it. `undefined` for a deletion and for what is no entry. */
export function decodeEntry(version: Version): EntryContent | undefined {
  if (!decoded.has(version))
    decoded.set(
      version,
      attempt(() => decode(version)),
    )
  return decoded.get(version)
}

function decode({ op, body, rev: ownRev, ts: ownTs }: Version): EntryContent | undefined {
  const parsed = op === 'put' && parseJson(body)
  if (!isRecord(parsed)) return undefined
  const { since, ...fields } = parsed
  const stamps = new Map<unknown, Stamp>()
  for (const group of Array.isArray(since) ? since : []) {
    const [rev, ts, ...keys]: readonly unknown[] = Array.isArray(group) ? group : []
    // A record's own revision is held to its block, so nobody can put a field out of reach of later changes.
    if (isWhole(rev, 0, ownRev) && isWhole(ts)) for (const key of keys) stamps.set(key, { rev, ts })
  }
  const entry = validateEntry(fields)
  if (!fits(entry)) return undefined
  return { entry, changed: stampsOf((key) => stamps.get(key) ?? { rev: ownRev, ts: ownTs }) }
}

/** Each field as it was changed last, by whichever device. The order in which versions arrived makes no difference. */
export function mergedEntry(item: EntryRecord): MergedEntry | undefined {
  if (!merged.has(item)) merged.set(item, merge(versionsOf(item)))
  return merged.get(item)
}

function merge([newest, ...older]: readonly EntryVersion[]): MergedEntry | undefined {
  const content = newest && decodeEntry(newest)
  if (!content) return undefined
  let { entry, changed } = content
  const sources = [newest]
  for (const version of older) {
    if (!ENTRY_KEYS.some((key) => isLater(version, changed[key]))) continue
    const other = decodeEntry(version)
    const both = other && withLater({ entry, changed }, other)
    if (!both || !fits(both.entry)) continue
    ;({ entry, changed } = both)
    sources.push(version)
  }
  return { entry, changed, sources }
}

function withLater(held: EntryContent, other: EntryContent): EntryContent | undefined {
  const later = ENTRY_KEYS.filter((key) => isLater(other.changed[key], held.changed[key]))
  if (later.length === 0) return undefined
  return {
    entry: { ...held.entry, ...pick(other.entry, later) },
    changed: { ...held.changed, ...pick(other.changed, later) },
  }
}

/** `before` is the item as it was when the person began to edit it. Without it, all that `entry` names was changed. */
export interface Edit {
  readonly entry: Partial<Entry>
  readonly before: Entry | undefined
}

/** What the person didn't change stays as it is. An item that isn't there any more is written whole. */
export function changedEntry(item: EntryRecord | undefined, edit: Edit): Uint8Array {
  return item?.current.op === 'del' ? movedEntry(item, item, edit) : nextBody(contentOf(item, edit), edit)
}

/** The same for an item that comes from another folder: `there` is what the new one has, or had, of it. */
export function movedEntry(
  item: EntryRecord | undefined,
  there: EntryRecord | undefined,
  edit: Edit,
): Uint8Array {
  const [before, held] = [contentOf(item, edit), lastContent(there)]
  if (!before) return nextBody(held, edit)
  const moved = countedFor(there, before)
  // A second copy, which an interrupted move has left.
  const both = held && there?.current.op === 'put' ? (withLater(held, moved) ?? held) : moved
  return nextBody(both, edit)
}

/** For changes whose revisions were counted apart: the later time counts, and none made meanwhile loses to them. */
function countedFor(there: EntryRecord | undefined, { entry, changed }: EntryContent): EntryContent {
  const held = there && mergedEntry(there)
  const next = (there?.current.rev ?? 0) + 1
  return { entry, changed: stampsOf((key) => ({ rev: held?.changed[key].rev ?? next, ts: changed[key].ts })) }
}

/** Whether anybody but `me` has changed the item since the copy that is `there`, or says so. */
export function isChangedByOthers(
  item: EntryRecord | undefined,
  there: EntryRecord | undefined,
  me: string,
): boolean {
  const [content, held] = [lastContent(item), lastContent(there)]
  if (!content || !held || there?.current.op !== 'put') return false
  const mine = versionsOf(item).filter(({ writer }) => writer === me)
  const isMine = ({ rev, ts }: Stamp) => mine.some((one) => one.rev === rev && one.ts === ts)
  return ENTRY_KEYS.map((key) => [content.changed[key], held.changed[key]] as const).some(
    ([change, last]) => change.ts > last.ts && !isMine(change),
  )
}

/** What a deleted item was before. */
const lastContent = (item: EntryRecord | undefined) =>
  merge(versionsOf(item).filter(({ op }) => op === 'put'))

/** What the person saw of an item that this device doesn't hold any more is older than anything that others know of it. */
const contentOf = (item: EntryRecord | undefined, { before }: Edit): EntryContent | undefined =>
  lastContent(item) ?? (before && { entry: before, changed: stampsOf(() => ({ rev: 0, ts: 0 })) })

function nextBody(content: EntryContent | undefined, { entry: named, before }: Edit): Uint8Array {
  const entry = validateEntry({ ...content?.entry, ...(before ? changedFields(before, named) : named) })
  const same = ENTRY_KEYS.filter((key) => content && isSame(content.entry[key], entry[key]))
  return encodeEntry(entry, content && pick(content.changed, same))
}

export function changedFields(before: Entry, after: Partial<Entry>): Partial<Entry> {
  return pick(
    after,
    ENTRY_KEYS.filter((key) => key in after && !isSame(before[key], after[key])),
  )
}

export interface EarlierEntry {
  readonly entry: Entry
  readonly ts: number
  readonly writer: string
}

/** The item before each change, newest first, also `elsewhere`, without what reads like the present or a newer one. */
export function earlierEntries(item: EntryRecord, elsewhere: readonly EntryRecord[] = []): EarlierEntry[] {
  const seen = new Set<string>()
  const entriesOf = (versions: readonly EntryVersion[]) =>
    versions.flatMap((version, at) => {
      const entry = merge(versions.slice(at))?.entry
      const text = JSON.stringify(entry)
      if (!entry || seen.has(text)) return []
      seen.add(text)
      return [{ entry, ts: version.ts, writer: version.writer }]
    })
  const [, ...earlier] = entriesOf(versionsOf(item))
  return [...earlier, ...elsewhere.flatMap((copy) => entriesOf(versionsOf(copy)))].toSorted(
    (a, b) => b.ts - a.ts,
  )
}

/** The next version, with what `lost` had changed and nobody has since, if any. `byTime`: the revisions don't compare. */
export function withLostChange(
  lost: Version,
  item: EntryRecord | undefined,
  byTime: boolean,
): Uint8Array | undefined {
  const [content, held] = [decodeEntry(lost), item && mergedEntry(item)]
  if (!content) return undefined
  const late = byTime ? countedFor(item, content) : content
  const both = held && withLater(held, late)
  if (both && fits(both.entry)) return encodeEntry(both.entry, both.changed)
  // Each copy that a change of members has made raised the revision, but not the time.
  const isAfter = !item || lost.ts > item.current.ts || (!byTime && isLater(lost, item.current))
  return both || (!held && isAfter) ? encodeEntry(late.entry, late.changed) : undefined
}

export const isLater = (a: Stamp, b: Stamp): boolean => a.rev > b.rev || (a.rev === b.rev && a.ts > b.ts)

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

const stampsOf = (stampOf: (key: keyof Entry) => Stamp) =>
  Object.fromEntries(ENTRY_KEYS.map((key) => [key, stampOf(key)])) as Stamps

const pick = <Value extends object, Key extends keyof Value>(value: Value, keys: readonly Key[]) =>
  Object.fromEntries(keys.map((key) => [key, value[key]])) as Partial<Pick<Value, Key>>
