import { pause } from '#lib/pause.ts'

/** Final state lags a few blocks behind a transaction: reads until `look` finds something. A failed read counts as a miss. */
export async function lookAgain<Found>(
  times: number,
  everyMs: number,
  look: () => Promise<Found | undefined>,
): Promise<Found | undefined> {
  for (let round = 0; round < times; round++) {
    if (round > 0) await pause(everyMs)
    const found = await look().catch(() => undefined)
    if (found !== undefined) return found
  }
  return undefined
}
