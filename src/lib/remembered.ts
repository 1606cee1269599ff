interface Entry<T> {
  readonly answer: Promise<T>
  readonly until: number
}

export interface Remembered<T> {
  /** The kept answer, or a new one. With `force` always a new one, which is then kept. */
  readonly read: (key: string, force?: boolean) => Promise<T>
  readonly forget: (key: string) => void
}

/** Keeps each answer of `load` for a while, and shares one that is under way. A failure is not kept. */
export function remembered<T>(load: (key: string) => Promise<T>, lifeMs: number): Remembered<T> {
  const kept = new Map<string, Entry<T>>()
  return {
    read: (key, force = false) => {
      const now = Date.now()
      const entry = kept.get(key)
      if (entry && !force && now < entry.until) return entry.answer
      for (const [old, { until }] of kept) if (now >= until) kept.delete(old)
      const answer = load(key)
      kept.set(key, { answer, until: now + lifeMs })
      answer.catch(() => {
        if (kept.get(key)?.answer === answer) kept.delete(key)
      })
      return answer
    },
    forget: (key) => void kept.delete(key),
  }
}
