const HOUR = 3_600
const DAY = 24 * HOUR
const WEEK = 7 * DAY
const MONAD_BLOCK_MS = 400

/** `apy` is a fraction, without compounding. Both are missing when no window could be measured. */
export interface MeasuredYield {
  readonly apy?: number
  readonly windowSeconds?: number
}

/** The yield of the longest window in which the share price is known and didn't fall. */
export async function measureYield(
  rateNow: bigint,
  head: bigint,
  rateAt: (block: bigint) => Promise<bigint>,
): Promise<MeasuredYield> {
  for (const windowSeconds of [WEEK, DAY, HOUR]) {
    const blocks = BigInt((windowSeconds * 1000) / MONAD_BLOCK_MS)
    // Many nodes keep no old state.
    const rateThen = blocks < head ? await rateAt(head - blocks).catch(() => 0n) : 0n
    if (rateThen <= 0n || rateNow < rateThen) continue
    const growth = Number(rateNow - rateThen) / Number(rateThen)
    return { apy: (growth * 365 * DAY) / windowSeconds, windowSeconds }
  }
  return {}
}

/** "5.21% · 7d"; nothing without a yield above 0. */
export function apyLabel(apy: number | undefined, windowSeconds: number | undefined): string | undefined {
  if (apy === undefined || !Number.isFinite(apy) || apy <= 0) return undefined
  const window = windowSeconds === WEEK ? '7d' : windowSeconds === DAY ? '24h' : '1h'
  return `${(apy * 100).toFixed(2)}% · ${window}`
}
