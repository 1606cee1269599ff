const YEAR_SECONDS = 31_536_000

/** The yearly yield of a rate that compounds every second, as a fraction. */
export const perSecondToApy = (rate: number): number => Math.expm1(YEAR_SECONDS * Math.log1p(rate))

/** Aave gives yearly rates with 27 decimals. */
export const rayToApy = (rate: bigint): number => perSecondToApy(Number(rate) / 1e27 / YEAR_SECONDS)

export function parseMorphoApy(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : null
}
