import { asList, asText } from '#lib/asValue.ts'

/** No network is asked for so many. One that sends a million all the same doesn't stall the page. */
const MOST_ITEMS = 1000

export const itemsOf = (list: unknown): readonly unknown[] => asList(list).slice(0, MOST_ITEMS)

/** " @Alice " as "alice". */
export const typedName = (typed = ''): string => typed.trim().replace(/^@/, '').toLowerCase()

/** "@alice", or nothing where an answer has no name. */
export const atName = (name: unknown): string => asText(name) && `@${asText(name)}`

/** Not a number where there is no date. */
export const secondsOf = (date: unknown): number => Date.parse(asText(date)) / 1000
