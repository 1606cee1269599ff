import type { PqsbLayout } from '#core/pq/bitcoin/layouts/PqsbLayout.ts'

import { countPinArrangements, pinSolution } from './pins.ts'
import { countTagArrangements, solveTags } from './tags.ts'

/**
 * In how many ways a forger could fit what this choice of entries reveals into the script. Nothing when the script doesn't
 * take the choice at all.
 */
export function countArrangements(layout: PqsbLayout, entries: readonly number[]): number | null {
  const { commitments, lengths, pins, tags, maxArrangements } = layout
  if (tags) {
    const solved = solveTags(commitments, tags, entries)
    return solved && countTagArrangements(commitments, tags, entries, solved.tagEntries, maxArrangements)
  }
  const solved = pinSolution(commitments, pins, entries)
  return solved && countPinArrangements(commitments, lengths.length, pins, entries, solved.tagEntries)
}
