// Tagged sets. A group's index numbers, joined, must point to the group's tag at the moment when the script reaches the
// group, and each number must then find its own entry in what is left of the pool.

import {
  type PqsbTags,
  type ScheduleEvent,
  type ScheduleShape,
  joinOf,
  scheduleShape,
} from '#core/pq/bitcoin/layouts/schedule.ts'

import { MAX_COUNTED } from './pins.ts'

export interface TagSolution {
  /** Per group. */
  readonly tagEntries: readonly number[]
  /** Per position: the number that the witness pushes. */
  readonly numbers: readonly number[]
}

/** A group that has begun: where its tag lay in the pool, and what lay above the pool then. */
interface OpenGroup {
  readonly index: number
  readonly above: number
}

type Lookup = Exclude<ScheduleEvent, { type: 'T' }>

interface State {
  readonly pool: readonly number[]
  readonly groups: readonly OpenGroup[]
  /** Per position, filled in as they are served. */
  readonly numbers: readonly number[]
}

export function solveTags(
  commitments: number,
  tags: PqsbTags,
  entries: readonly number[],
): TagSolution | null {
  const shape = scheduleShape(tags)
  if (entries.length !== shape.positions || new Set(entries).size < entries.length) return null

  const from = (at: number, state: State, tagEntries: readonly number[]): TagSolution | null => {
    const event = shape.events[at]
    if (!event) return { tagEntries, numbers: state.numbers }
    if (event.type !== 'T') {
      const next = served(shape, tags, at, event, state, entries[event.position] as number)
      return next && from(at + 1, next, tagEntries)
    }
    const candidates = shape.inner[event.group]
      ? innerTags(shape, tags, at, event, state.pool, entries)
      : state.pool.filter((entry) => !entries.includes(entry))
    for (const tag of candidates) {
      const found = from(at + 1, begun(state, event.above, tag), [...tagEntries, tag])
      if (found) return found
    }
    return null
  }

  return from(0, startState(commitments, shape), [])
}

/** Stops above `cap`. */
export function countTagArrangements(
  commitments: number,
  tags: PqsbTags,
  entries: readonly number[],
  tagEntries: readonly number[],
  cap = 1_000_000,
): number {
  const shape = scheduleShape(tags)
  if (entries.length > MAX_COUNTED || tagEntries.length > MAX_COUNTED)
    throw new Error('too many entries to count')
  let count = 0

  const from = (at: number, state: State): void => {
    if (count > cap) return
    const event = shape.events[at]
    if (!event) {
      count += 1
      return
    }
    // An entry leaves the pool when it is used.
    const choices = event.type === 'T' ? tagEntries : entries
    for (const choice of choices.filter((entry) => state.pool.includes(entry))) {
      const next =
        event.type === 'T' ? begun(state, event.above, choice) : served(shape, tags, at, event, state, choice)
      if (next) from(at + 1, next)
    }
  }

  from(0, startState(commitments, shape))
  return count
}

function startState(commitments: number, { positions }: ScheduleShape): State {
  const pool = Array.from({ length: commitments }, (_, entry) => entry)
  return { pool, groups: [], numbers: Array.from({ length: positions }, () => 0) }
}

/** Groups begin in their order, so the new one's record stands last. */
function begun({ pool, groups, numbers }: State, above: number, tag: number): State {
  const index = pool.indexOf(tag)
  return { pool: pool.toSpliced(index, 1), groups: [...groups, { index, above }], numbers }
}

/** The entry is taken for the lookup's position. Nothing when it is gone, or its group's numbers miss the tag. */
function served(
  { copies, last }: ScheduleShape,
  { joins }: PqsbTags,
  at: number,
  event: Lookup,
  state: State,
  entry: number,
): State | null {
  const index = state.pool.indexOf(entry)
  if (index === -1) return null
  const numbers = state.numbers.with(event.position, index + event.above)
  if (event.type === 'l' && last[event.group] === at) {
    const joined = copies[event.group]?.map((position) => numbers[position] as number) ?? []
    const group = state.groups[event.group] as OpenGroup
    if (joinOf(joins.charAt(event.group), joined) - group.above !== group.index) return null
  }
  return { pool: state.pool.toSpliced(index, 1), groups: state.groups, numbers }
}

/**
 * The tags that an inner group can have. Its lookups are known, but for whether the tag, once taken, lets an entry move up
 * by one: each way is tried and kept if it is true of the tag that it leads to.
 */
function innerTags(
  { events, last }: ScheduleShape,
  { joins }: PqsbTags,
  at: number,
  { group, above }: Extract<ScheduleEvent, { type: 'T' }>,
  pool: readonly number[],
  entries: readonly number[],
): number[] {
  const rest = [...pool]
  const copies: { entry: number; number: number }[] = []
  for (const event of events.slice(at + 1, (last[group] as number) + 1)) {
    if (event.type === 'T') return []
    const entry = entries[event.position] as number
    const index = rest.indexOf(entry)
    if (index === -1) return []
    if (event.type === 'l') copies[event.copy] = { entry, number: index + event.above }
    rest.splice(index, 1)
  }
  const found = new Set<number>()
  for (let moves = 0; moves < 1 << copies.length; moves++) {
    const movesUp = (copy: number) => (moves >> copy) & 1
    const numbers = copies.map(({ number }, copy) => number - movesUp(copy))
    const tag = pool[joinOf(joins.charAt(group), numbers) - above]
    if (tag === undefined || entries.includes(tag)) continue
    if (copies.every(({ entry }, copy) => tag < entry === (movesUp(copy) === 1))) found.add(tag)
  }
  return [...found]
}
