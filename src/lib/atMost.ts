/**
 * Lets at most `limit` pieces of work run at once; further callers wait in the order they came.
 */
export function atMost(limit: number): <T>(work: () => Promise<T>) => Promise<T> {
  const waiting: (() => void)[] = []
  let running = 0
  return async (work) => {
    if (running === limit) await new Promise<void>((resolve) => void waiting.push(resolve))
    else running++
    try {
      return await work()
    } finally {
      // The place goes to whoever has waited longest.
      const next = waiting.shift()
      // `running` stays as it is: the woken caller takes over this place without counting itself.
      if (next) next()
      else running--
    }
  }
}
