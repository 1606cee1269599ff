const underway = new WeakMap<object, Promise<unknown>>()

/**
 * What the user confirmed is paid once, however often it is asked for: later calls get the outcome of the first, unless
 * that one moved nothing.
 */
export function payOnce<Outcome extends { readonly is: string }>(
  intent: object | undefined,
  pay: () => Promise<Outcome>,
): Promise<Outcome> {
  if (!intent) return pay()
  const earlier = underway.get(intent) as Promise<Outcome> | undefined
  if (earlier) return earlier
  const outcome = pay()
  underway.set(intent, outcome)
  void outcome.then(({ is }) => (is === 'unsent' || is === 'reverted') && underway.delete(intent))
  return outcome
}
