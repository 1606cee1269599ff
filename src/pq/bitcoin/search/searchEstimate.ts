/** Seconds. */
export interface SearchEstimate {
  typical: number
  low: number
  high: number
}

export function searchEstimate(expectedTries: number, rate: number): SearchEstimate {
  // Put as a negation so that NaN ends here too.
  if (!(rate > 0)) return { typical: Infinity, low: Infinity, high: Infinity }
  const typical = expectedTries / rate
  // 1000 tries at 100 per second give 10, 1 and 50.
  return { typical, low: 0.1 * typical, high: 5 * typical }
}
