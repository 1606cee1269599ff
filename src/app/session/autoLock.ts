/** Locks the wallet when nobody has used it for a while. Times are in milliseconds. */
export interface AutoLockParts {
  timeout: () => number
  lock: () => void
  /** When the unlock that this tab keeps ends; null when nothing is kept. */
  keptUntil: () => Promise<number | null>
  /** While the phone's background service watches orders for the user, an idle page stays open. */
  isWatching: () => boolean
}

export function createAutoLock({ timeout, lock, keptUntil, isWatching }: AutoLockParts) {
  let timer: ReturnType<typeof setTimeout> | undefined

  const start = (ms: number, then: () => void) => {
    clearTimeout(timer)
    timer = setTimeout(then, Math.max(0, ms))
  }

  const arm = () =>
    start(timeout(), () => {
      if (isWatching()) arm()
      else lock()
    })

  /** Ends with the kept unlock instead, which another tab may have extended meanwhile. */
  const armUntil = (expiry: number) =>
    start(Math.min(timeout(), expiry - Date.now()), () => {
      const fired = timer
      const decide = (now: number | null) => {
        if (fired !== timer) return
        if (now !== null && now > expiry + 1000) armUntil(now)
        else if (isWatching()) arm()
        else lock()
      }
      keptUntil().then(decide, () => decide(null))
    })

  return {
    arm,
    armUntil,
    cancel: () => {
      clearTimeout(timer)
      timer = undefined
    },
  }
}
