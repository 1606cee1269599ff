/** What `pending` gives within `ms`; `fallback`, or nothing, when it takes longer or fails. Never rejects. */
export function withTimeout<Value>(pending: Promise<Value>, ms: number): Promise<Value | undefined>
export function withTimeout<Value, Fallback>(
  pending: Promise<Value>,
  ms: number,
  fallback: Fallback,
): Promise<Value | Fallback>
export function withTimeout(pending: Promise<unknown>, ms: number, fallback?: unknown): Promise<unknown> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(fallback), ms)
    const end = (value: unknown) => {
      clearTimeout(timer)
      resolve(value)
    }
    pending.then(end, () => end(fallback))
  })
}
