/** Zero-fills secrets. Absent ones are skipped, so a `finally` can name what may not exist yet. */
export function wipe(...secrets: readonly (Uint8Array | undefined)[]): void {
  for (const secret of secrets) secret?.fill(0)
}
