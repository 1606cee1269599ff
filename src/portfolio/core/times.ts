/** The product, as long as both are known. */
export function times(one: number | null, other: number | null): number | null {
  return one === null || other === null ? null : one * other
}
