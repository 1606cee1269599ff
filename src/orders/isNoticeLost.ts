/** Nobody has read a notice that was gone after less time than this. */
const READ_MS = 10_000

/** Whether a reload took away the notice of what ended then, so that whoever asked for it may ask again. */
export function isNoticeLost(endedAt: number): boolean {
  const shownMs = performance.timeOrigin - endedAt
  return shownMs > 0 && shownMs < READ_MS
}
