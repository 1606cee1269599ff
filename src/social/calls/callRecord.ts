import { signedText } from '#lib/format/signedText.ts'
import { groupBy } from '#lib/groupBy.ts'

import type { TokenCall } from './callsFile.ts'

/** How a set of calls has done. A multiple is a price over that of the call: 2 has doubled. */
export interface CallRecord {
  readonly calls: number
  /** Those that have a price now. */
  readonly priced: number
  readonly up: number
  /** A share of the priced ones; null without any. */
  readonly hitRate: number | null
  readonly median: number | null
  readonly best: number | null
}

const LEAST_PRICED = 3

export function currentMultiple({ state, now, entry }: TokenCall): number | undefined {
  return state === 'priced' && now !== undefined && entry !== undefined ? now / entry : undefined
}

export function bestMultiple({ state, best, entry }: TokenCall): number | undefined {
  return state === 'priced' && best !== undefined && entry !== undefined ? best / entry : undefined
}

export function callRecord(calls: readonly TokenCall[]): CallRecord {
  const multiples = known(calls.map(currentMultiple)).toSorted((one, other) => one - other)
  const priced = multiples.length
  const up = multiples.filter((multiple) => multiple > 1).length
  const middle = [multiples[(priced - 1) >> 1], multiples[priced >> 1]] as const
  return {
    calls: calls.length,
    priced,
    up,
    hitRate: priced > 0 ? up / priced : null,
    median: middle[0] !== undefined && middle[1] !== undefined ? (middle[0] + middle[1]) / 2 : null,
    best: known(calls.map(bestMultiple)).reduce<number | null>(
      (best, one) => Math.max(best ?? one, one),
      null,
    ),
  }
}

/** Who calls best, by the median. Those with fewer priced calls than `minimum` may just have been lucky. */
export function callLeaders(
  calls: readonly TokenCall[],
  minimum = LEAST_PRICED,
): { author: TokenCall['author']; record: CallRecord }[] {
  return [...groupBy(calls, ({ author }) => author)]
    .map(([author, theirs]) => ({ author, record: callRecord(theirs) }))
    .filter(({ record }) => record.priced >= minimum)
    .toSorted(
      (one, other) =>
        (other.record.median ?? 0) - (one.record.median ?? 0) ||
        other.record.priced - one.record.priced ||
        (one.author < other.author ? -1 : 1),
    )
}

/** +50%, −5%, 2.5×, 1,250×. */
export function formatMultiple(multiple: number): string {
  if (multiple >= 2)
    return `${multiple < 100 ? short(multiple) : Math.round(multiple).toLocaleString('en-US')}×`
  return signedText((multiple - 1) * 100, (size) => `${size < 10 ? short(size) : Math.round(size)}%`)
}

const short = (value: number) => value.toFixed(1).replace(/\.0$/, '')
const known = (values: readonly (number | undefined)[]) => values.filter((value) => value !== undefined)
