/** Pool fees and JustHoot's taxes are in millionths. */
export const PIPS = 1_000_000

/** A pool of Rhea's concentrated-liquidity exchange is named "token|token|fee". */
export function parseDclPoolId(poolId: string): { tokenX: string; tokenY: string; fee: number } | null {
  const [, tokenX, tokenY, fee] = /^([^|]+)\|([^|]+)\|([1-9]\d{0,5})$/.exec(poolId) ?? []
  return tokenX && tokenY && tokenX !== tokenY ? { tokenX, tokenY, fee: Number(fee) } : null
}

export function dclPoolId(a: string, b: string, feePips: number): string {
  return [...[a, b].toSorted(), feePips].join('|')
}
