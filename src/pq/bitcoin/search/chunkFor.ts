/** The power of two at or below so many tries, from 2^18 to `most`. */
export function chunkFor(tries: number, most: number): number {
  const size = 2 ** Math.floor(Math.log2(Math.max(1, tries)))
  return Number.isFinite(size) ? Math.min(most, Math.max(2 ** 18, size)) : 2 ** 18
}
