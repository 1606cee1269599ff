/** Whole dollars from 100 up, cents below: $1,235 and $12.30. */
export function formatCapUsd(usd: number): string {
  return `$${usd >= 100 ? Math.round(usd).toLocaleString('en-US') : usd.toFixed(2)}`
}
