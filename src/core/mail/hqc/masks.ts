// Comparisons without branches. A mask is -1 (all ones) for true and 0 for false.

export function equalMask(a: number, b: number): number {
  const difference = a ^ b
  return ~((difference | -difference) >> 31)
}

/** For operands whose difference fits in 31 bits. */
export function lessMask(a: number, b: number): number {
  return (a - b) >> 31
}

export function select(mask: number, whenSet: number, whenClear: number): number {
  return whenClear ^ (mask & (whenSet ^ whenClear))
}
