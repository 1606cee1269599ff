const EXTEND_EVERY_MS = 30_000

/** Times are in milliseconds. */
export interface AutoLockParts {
  timeout: () => number
  lock: () => void
  /** When the unlock that this tab keeps for a reload ends; null when nothing is kept. */
  keptUntil: () => Promise<number | null>
  extendKept: (lifetime: number) => Promise<void>
  /** While the phone's background service watches orders for the user, an idle page stays open. */
  isWatching: () => boolean
}

/** Locks the wallet when nobody has used it for a while. Runs from an unlock to the next `stop`. */
export function createAutoLock({ timeout, lock, keptUntil, extendKept, isWatching }: AutoLockParts) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let extendedAt = 0
  /** When the page was hidden, or work in the hidden page last went on. */
  let awaySince = 0
  /** When the timer is due by the wall clock. A timer doesn't count the time that the device sleeps. */
  let due: { atMs: number; run: () => void } | undefined

  const wait = (ms: number, then: () => void) => {
    clearTimeout(timer)
    const run = () => {
      clearTimeout(timer)
      due = undefined
      then()
    }
    due = { atMs: Date.now() + ms, run }
    timer = setTimeout(run, Math.max(0, ms))
  }

  const start = () =>
    wait(timeout(), () => {
      if (isWatching()) start()
      else lock()
    })

  /** Ends with the kept unlock instead, which another tab may have extended meanwhile. */
  const startUntil = (expiry: number) =>
    wait(Math.min(timeout(), expiry - Date.now()), () => {
      const fired = timer
      const decide = (now: number | null) => {
        if (fired !== timer) return
        if (now !== null && now > expiry + 1000) startUntil(now)
        else if (isWatching()) start()
        else lock()
      }
      keptUntil().then(decide, () => decide(null))
    })

  return {
    start,
    startUntil,

    stop: (): void => {
      clearTimeout(timer)
      timer = undefined
      due = undefined
    },

    /**
     * Somebody is there, or their work has gone on by a step. After a sleep that outlasted the timeout it may be anybody,
     * so the timer fires instead.
     */
    restart: (): void => {
      if (!due) return
      if (Date.now() >= due.atMs) return due.run()
      awaySince = Date.now()
      start()
      if (Date.now() - extendedAt <= EXTEND_EVERY_MS) return
      extendedAt = Date.now()
      void extendKept(timeout())
    },

    /** Timers rest while a page is hidden, so one that comes back after a long time locks at once. */
    watchPage: (): (() => void) => {
      const look = () => {
        if (document.visibilityState === 'hidden') {
          awaySince = Date.now()
          return
        }
        const away = awaySince > 0 ? Date.now() - awaySince : 0
        awaySince = 0
        if (away >= timeout()) lock()
      }
      document.addEventListener('visibilitychange', look)
      return () => document.removeEventListener('visibilitychange', look)
    },
  }
}
