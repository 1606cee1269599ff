import type { ActivityRow } from './activityRow.ts'

/** What waits for a block has no time yet, and is newer than all that has one. */
export const newestFirst = (one: ActivityRow, other: ActivityRow): number => momentOf(other) - momentOf(one)

const momentOf = ({ timestamp, status }: ActivityRow) =>
  timestamp === 0 && status === 'pending' ? Number.MAX_SAFE_INTEGER : timestamp
