/** No token is cut finer. An answer that names a million would freeze whoever writes an amount. */
export function isDecimals(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 36
}
