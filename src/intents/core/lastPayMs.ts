/** A deposit that arrives late is only refunded, less fees. */
const PAY_MARGIN_MS = 15 * 60_000

interface WaitingOrder {
  /** ISO time. */
  readonly deadline?: string | undefined
  readonly createdAt: number
}

/** Until when an order's deposit may leave. One without a deadline waits for `hours`. */
export function lastPayMs({ deadline, createdAt }: WaitingOrder, hours: number): number {
  const endMs = deadline ? Date.parse(deadline) : createdAt + hours * 3_600_000
  return endMs - PAY_MARGIN_MS
}
