/** How the positions of a tagged set hang together: one letter a group, "l" for a lookup, "f" for a free position. */
export interface PqsbTags {
  readonly schedule: string
  /** One character a group: how the index numbers of its copies are joined. */
  readonly joins: string
}

export type ScheduleEvent =
  | { readonly type: 'T'; readonly group: number; readonly above: number }
  | {
      readonly type: 'l'
      readonly group: number
      readonly copy: number
      readonly above: number
      readonly position: number
    }
  | { readonly type: 'f'; readonly above: number; readonly position: number }

/** `above` counts the index numbers that lie over the pool after an event. */
export interface ParsedSchedule {
  readonly events: readonly ScheduleEvent[]
  /** Per group and copy: the position that its lookup serves. */
  readonly copies: readonly (readonly number[])[]
  readonly positions: number
}

export interface ScheduleShape extends ParsedSchedule {
  /** Per group: the event of its last lookup. */
  readonly last: readonly number[]
  /** Per group: whether no other group begins before that. */
  readonly inner: readonly boolean[]
}

const GROUPS = 'ABCD'

export function parseSchedule({ schedule, joins }: PqsbTags): ParsedSchedule {
  const groups = [...schedule].filter((letter) => GROUPS.includes(letter)).join('')
  if (groups === '' || !GROUPS.startsWith(groups))
    throw new Error('the groups of a schedule are A, B, .. in order, each once')
  if (joins.length !== groups.length) throw new Error('one join for each group')
  const sizes = Array.from(joins, copiesOf)

  const events: ScheduleEvent[] = []
  const copies = sizes.map((size) => Array.from({ length: size }, () => -1))
  const pending: { group: number; copy: number }[] = []
  let position = 0
  for (const letter of schedule) {
    const group = groups.indexOf(letter)
    if (group !== -1) {
      for (let copy = 0; copy < (sizes[group] as number); copy++) pending.push({ group, copy })
      events.push({ type: 'T', group, above: pending.length })
    } else if (letter === 'l') {
      const next = pending.pop()
      if (!next) throw new Error('a lookup of the schedule has no group')
      ;(copies[next.group] as number[])[next.copy] = position
      events.push({ type: 'l', ...next, above: pending.length, position: position++ })
    } else if (letter === 'f') {
      events.push({ type: 'f', above: pending.length, position: position++ })
    } else {
      throw new Error('a schedule holds A to D, l and f')
    }
  }
  if (pending.length > 0) throw new Error('a group of the schedule has lookups left')
  return { events, copies, positions: position }
}

const shapes = new Map<string, ScheduleShape>()

export function scheduleShape(tags: PqsbTags): ScheduleShape {
  const key = `${tags.schedule}/${tags.joins}`
  const known = shapes.get(key)
  if (known) return known
  const parsed = parseSchedule(tags)
  const { events } = parsed
  const last = parsed.copies.map((_, group) =>
    events.findLastIndex((event) => event.type === 'l' && event.group === group),
  )
  const inner = last.map((end, group) => {
    const start = events.findIndex((event) => event.type === 'T' && event.group === group)
    return !events.slice(start + 1, end).some(({ type }) => type === 'T')
  })
  const shape = { ...parsed, last, inner }
  shapes.set(key, shape)
  return shape
}

/** What the script computes from a group's index numbers, in copy order, to find its tag. */
export function joinOf(join: string, numbers: readonly number[]): number {
  const [a = 0, b = 0, c = 0] = numbers
  if (join === '2') return Math.abs(a - b)
  return join === '3' ? a + b - c : a - b + c
}

function copiesOf(join: string): number {
  if (join === '2') return 2
  if (join === '3' || join === '4') return 3
  throw new Error('a join is 2, 3 or 4')
}
