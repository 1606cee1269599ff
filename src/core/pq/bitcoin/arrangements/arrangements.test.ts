/*
 * Checks the pin and tag solvers against brute force on small pools. Seeded draws supply entries,
 * a solver proposes tag entries for them, and trying the permutations must find as many fitting
 * arrangements as the counting function reports. For pins the solver itself judges each order; for
 * tags `runs` replays the schedule step by step as a separate judge. The tests share one
 * generator, so the order of draws decides the cases.
 */
import { describe, expect, test } from 'vitest'

import { joinOf, type PqsbTags, scheduleShape } from '#core/pq/bitcoin/layouts/schedule.ts'
import { randomOf } from '#lib/randomOf.ts'

import { countPinArrangements, pinSolution } from './pins.ts'
import { countTagArrangements, solveTags } from './tags.ts'

const random = randomOf(14_108)
const draw = (pool: number, count: number): number[] => {
  const entries = new Set<number>()
  // Entries come out distinct, so `count` must not exceed `pool`, or the loop would not end.
  while (entries.size < count) entries.add(Math.floor(random() * pool))
  return [...entries]
}

function permutations(items: readonly number[]): number[][] {
  // The empty list has one order. Returning no orders here would leave `flatMap` with nothing at
  // any depth.
  if (items.length === 0) return [[]]
  return items.flatMap((item, at) => permutations(items.toSpliced(at, 1)).map((rest) => [item, ...rest]))
}

describe('pins', () => {
  test('the number of a position also finds its tag', () => {
    // Once 5 is taken, index 5 holds 6, and once 6 is taken too it holds 7: one pin yields tag 6,
    // two yield 6 and 7.
    expect(pinSolution(79, 1, [5, 3])).toEqual({ indexes: [5, 3], tagEntries: [6] })
    expect(pinSolution(79, 2, [5, 3])).toEqual({ indexes: [5, 3], tagEntries: [6, 7] })
  })

  test.each([
    [1, [5, 6], 'the tag is needed later'],
    [0, [5, 5], 'an entry comes twice'],
    [1, [78, 1], 'no tag is left'],
  ])('with %i pins %o has none: %s', (pins, entries) => {
    expect(pinSolution(79, pins, entries)).toBeNull()
  })

  test('arrangements are counted as trying all orders finds them', () => {
    const counts = new Set<number>()
    for (let round = 0; round < 200; round++) {
      const entries = draw(10, 4)
      const solved = pinSolution(10, 2, entries)
      if (!solved) continue
      // An order without a solution gives undefined and drops out; the others fit if they use the
      // same tags in any order.
      const fits = permutations(entries).filter((order) =>
        pinSolution(10, 2, order)?.tagEntries.every((tag) => solved.tagEntries.includes(tag)),
      )
      const count = countPinArrangements(10, 4, 2, entries, solved.tagEntries)
      expect(count).toBe(fits.length)
      counts.add(count)
    }
    // Unsolved rounds are skipped, so this makes sure that solved ones occurred and that their
    // counts varied.
    expect(counts.size).toBeGreaterThan(1)
  })
})

describe('tags', () => {
  /** Runs a schedule as the script does, with the entries and tags in a fixed order. */
  function runs(pool: number, tags: PqsbTags, entries: readonly number[], tagEntries: readonly number[]) {
    const { events, copies } = scheduleShape(tags)
    const left = Array.from({ length: pool }, (_, entry) => entry)
    // Removal shifts the later entries down by one, which makes the numbers depend on the order of
    // events.
    const take = (entry: number) => left.splice(left.indexOf(entry), 1)
    const numbers: number[] = []
    const wanted: number[] = []
    for (const event of events) {
      if (event.type === 'T') {
        const tag = tagEntries[event.group] as number
        // Read before `take`, after which `indexOf` would return -1.
        wanted.push(left.indexOf(tag) + event.above)
        take(tag)
      } else {
        const entry = entries[event.position] as number
        numbers[event.position] = left.indexOf(entry) + event.above
        take(entry)
      }
    }
    // Compared after the replay, when the positions have their numbers: those of a group, joined,
    // must give its tag's number.
    const fits = copies.every((positions, group) => {
      const own = positions.map((position) => numbers[position] as number)
      return joinOf(tags.joins.charAt(group), own) === wanted[group]
    })
    return fits ? numbers : undefined
  }

  test.each([
    { schedule: 'Allf', joins: '2' },
    { schedule: 'Alll', joins: '3' },
    { schedule: 'AlBlll', joins: '22' },
    { schedule: 'ABlllll', joins: '42' },
  ])('of $schedule with $joins are found and counted as trying all ways finds them', (tags) => {
    const { positions, copies } = scheduleShape(tags)
    const pool = positions + copies.length + 4
    const counts = new Set<number>()
    for (let round = 0; round < 60; round++) {
      const entries = draw(pool, positions)
      const solved = solveTags(pool, tags, entries)
      const rest = Array.from({ length: pool }, (_, entry) => entry).filter(
        (entry) => !entries.includes(entry),
      )
      // With four spare entries each choice appears 4! = 24 times, which does not matter to
      // `some`.
      const choices = permutations(rest).map((order) => order.slice(0, copies.length))
      const isSolvable = choices.some((choice) => runs(pool, tags, entries, choice))
      expect(solved !== null).toBe(isSolvable)
      if (!solved) continue
      expect(runs(pool, tags, entries, solved.tagEntries)).toEqual(solved.numbers)
      const ways = permutations(entries).flatMap((order) =>
        permutations(solved.tagEntries).filter((choice) => runs(pool, tags, order, choice)),
      )
      const count = countTagArrangements(pool, tags, entries, solved.tagEntries)
      expect(count).toBe(ways.length)
      // A final argument of 1 caps the result at 2, which still tells one way from several.
      expect(countTagArrangements(pool, tags, entries, solved.tagEntries, 1)).toBe(Math.min(2, ways.length))
      counts.add(count)
    }
    expect(counts.size).toBeGreaterThan(1)
  })

  test('an entry that comes twice has none', () => {
    // Entry 1 can leave the pool just once.
    expect(solveTags(9, { schedule: 'Allf', joins: '2' }, [1, 1, 2])).toBeNull()
  })
})
