import { asText } from '#lib/asValue.ts'

/** " @Alice " as "alice". */
export const typedName = (typed = ''): string => typed.trim().replace(/^@/, '').toLowerCase()

/** "@alice", or nothing where an answer has no name. */
export const atName = (name: unknown): string => asText(name) && `@${asText(name)}`

/** Not a number where there is no date. */
export const secondsOf = (date: unknown): number => Date.parse(asText(date)) / 1000
