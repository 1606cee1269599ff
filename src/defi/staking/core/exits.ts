import type { MonadLstSymbol } from '#portfolio/core/monadLsts.ts'

export const EXIT_CHAIN = 'monad'

/** `texts` begins the keys of the token's two texts: its ways out, and its waiting time. */
export const LST_EXITS = {
  shMON: { provider: 'FastLane shMonad', texts: 'exit.shmon' },
  aprMON: { provider: 'aPriori', texts: 'exit.aprmon' },
  gMON: { provider: 'Magma', texts: 'exit.gmon' },
} as const satisfies Record<MonadLstSymbol, unknown>

export const EXIT_SYMBOLS = Object.keys(LST_EXITS) as readonly MonadLstSymbol[]

export type WaitHours = readonly [low: number, high: number]
export const SHMON_WAIT_HOURS: WaitHours = [22, 27]
export const APRMON_WAIT_HOURS: WaitHours = [12, 18]
export const GMON_WAIT_HOURS: WaitHours = [10, 10]

/** A token's balance and its worth in MON. Undefined for one that can't be read. */
export type ExitPositions = Readonly<Record<MonadLstSymbol, { shares: bigint; assets: bigint } | undefined>>

export interface ShmonPool {
  readonly available: bigint
  /** A fraction. */
  readonly utilization: number
  readonly feePct: number
}

export interface InstantExitQuote {
  readonly grossMon: bigint
  readonly feeMon: bigint
  readonly netMon: bigint
  readonly feePct: number
  readonly withinPool: boolean
}

export interface ShmonRequest {
  readonly amountMon: bigint
  readonly completionEpoch: number
  readonly canComplete: boolean
}

export interface AprmonRequest {
  readonly id: bigint
  readonly claimed: boolean
  readonly claimable: boolean
  readonly assets: bigint
  /** Unix seconds. */
  readonly timestamp: number
  readonly unlockEpoch: number
}

export interface GmonRequest {
  readonly requestId: bigint
  readonly pendingShares: bigint
  readonly claimableShares: bigint
  /** Unix seconds; 0 when unknown. */
  readonly requestedAt: number
}

export function shmonRequestStatus({ amountMon, canComplete }: ShmonRequest) {
  return amountMon === 0n ? 'none' : canComplete ? 'claimable' : 'pending'
}

export function aprmonRequestStatus({ claimed, claimable }: AprmonRequest) {
  return claimed ? 'claimed' : claimable ? 'claimable' : 'pending'
}

export function gmonRequestStatus({ claimableShares, pendingShares }: GmonRequest) {
  return claimableShares > 0n ? 'claimable' : pendingShares > 0n ? 'pending' : 'none'
}

/** `part / whole`, cut to six decimals. */
const millionths = (part: bigint, whole: bigint) => (whole > 0n ? Number((part * 10n ** 6n) / whole) : 0)

export const rayToPercent = (ray: bigint): number => millionths(ray, 10n ** 27n) / 1e4
export const wadToFraction = (wad: bigint): number => millionths(wad, 10n ** 18n) / 1e6

export function feeSplit(gross: bigint, rate: bigint, base: bigint) {
  const fee = base > 0n ? (gross * rate) / base : 0n
  return { fee, net: gross - fee, feePct: millionths(rate, base) / 1e4 }
}

export function instantExitQuote(
  [grossMon, feeMon, netMon]: readonly [bigint, bigint, bigint],
  available: bigint,
): InstantExitQuote {
  return {
    grossMon,
    feeMon,
    netMon,
    feePct: millionths(feeMon, grossMon) / 1e4,
    withinPool: grossMon <= available,
  }
}

/** The first word that looks like a time in Unix seconds, else 0. */
export function pickUnixTime(words: readonly bigint[]): number {
  return Number(words.find((word) => word > 1_600_000_000n && word < 2_000_000_000n) ?? 0n)
}
