/*
 * Builds the table of parameter sets and maps each level to one of them. The sets pass through
 * pinnedLayout or taggedLayout while the module loads, so one that breaks a rule throws on import
 * and not at its first use. The levels share the frozen layout objects of the table.
 */
import type { PqbtcLevel } from '#core/pq/bitcoin/vaultRecords.ts'

import { type PqsbLayout, pinnedLayout, taggedLayout } from './PqsbLayout.ts'

/**
 * Join 4 takes three index numbers and join 2 takes two, so the groups serve 3 + 2 + 2 = 7
 * positions; the "f" adds the eighth.
 */
const TAGS = { schedule: 'AllBlCllllf', joins: '422' }
/**
 * About 0.327. The expected tries are divided by it, which makes the search roughly three times as
 * long.
 */
const TAGS_KEPT = 19644 / 60000

/** So many of the easiest positions. */
const easy = (count: number): number[] => Array.from({ length: count }, () => 59)
/**
 * Only the first length varies; with the seven others it must make up the schedule's eight
 * positions. An omitted `insecure` falls back to false.
 */
const tagged = (id: string, first: number, insecure?: boolean) =>
  taggedLayout(id, 113, [first, ...easy(7)], TAGS, 1, TAGS_KEPT, insecure)

/** Every set fills the script's 201 operations. The TEST sets solve within a few tries. */
export const PQSB_LAYOUTS = {
  sw64: pinnedLayout('pqsb-sw-n79-h9-c4-d58', 79, [58, ...easy(8)], 4, 0.952),
  sw72: pinnedLayout('pqsb-sw-n79-h9-c4-d57', 79, [57, ...easy(8)], 4, 0.952),
  sw80: pinnedLayout('pqsb-sw-n79-h9-c4-d56', 79, [56, ...easy(8)], 4, 0.952),
  sw88: pinnedLayout('pqsb-sw-n79-h9-c4-d55', 79, [55, ...easy(8)], 4, 0.952),
  sw91: pinnedLayout('pqsb-sw-n110-h8-c4-d54', 110, [54, ...easy(7)], 4, 0.98),
  sw99: pinnedLayout('pqsb-sw-n110-h8-c4-d53', 110, [53, ...easy(7)], 4, 0.98),
  sw87: pinnedLayout('pqsb-sw-n88-h8-c6-d55', 88, [55, ...easy(7)], 6, 0.947),
  sw95: pinnedLayout('pqsb-sw-n88-h8-c6-d55-58', 88, [55, 58, ...easy(6)], 6, 0.947),
  tg64: tagged('pqsb-tg-n113-h8-AllBlCllllf-422-c1-d58', 58),
  tg72: tagged('pqsb-tg-n113-h8-AllBlCllllf-422-c1-d57', 57),
  tg80: tagged('pqsb-tg-n113-h8-AllBlCllllf-422-c1-d56', 56),
  tg88: tagged('pqsb-tg-n113-h8-AllBlCllllf-422-c1-d55', 55),
  testTg113: tagged('pqsb-TEST-tg-n113-h8-AllBlCllllf-422-c1-d59', 59, true),
  test79: pinnedLayout('pqsb-TEST-n79-h9-c4-d59', 79, easy(9), 4, 0.952, true),
  test110: pinnedLayout('pqsb-TEST-n110-h8-c4-d59', 110, easy(8), 4, 0.98, true),
  test88: pinnedLayout('pqsb-TEST-n88-h8-c6-d59', 88, easy(8), 6, 0.947, true),
}

export type PqbtcLayouts = Readonly<Record<PqbtcLevel, PqsbLayout>>

export const PQBTC_LEVEL_LAYOUTS: PqbtcLayouts = {
  fast: PQSB_LAYOUTS.sw72,
  slow: PQSB_LAYOUTS.sw80,
  fast2: PQSB_LAYOUTS.tg72,
  slow2: PQSB_LAYOUTS.tg80,
}

/**
 * Tagged sets come before pinned ones, and 72 bits before 80 within each kind. The type does not
 * notice a level that is left out or listed twice.
 */
export const PQBTC_LEVEL_ORDER: readonly PqbtcLevel[] = ['fast2', 'slow2', 'fast', 'slow']
