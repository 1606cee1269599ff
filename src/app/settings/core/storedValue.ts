// Settings come back from storage, from older versions and from codes that friends send: each value is checked alone,
// and what doesn't fit takes its default.

export function recordOf(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}
}

export function pick<const T>(allowed: readonly T[], value: unknown, fallback: T): T {
  return allowed.find((one) => one === value) ?? fallback
}

/** Rounds to a whole number from 0 on; anything but a finite number gives the fallback. */
export function clampWhole(value: unknown, most: number, fallback: number): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return fallback
  return Math.min(most, Math.max(0, Math.round(value)))
}
