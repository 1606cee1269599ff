export interface PollOptions {
  /** The pause between the end of one round and the start of the next. A function is asked after every round. */
  everyMs: number | ((state: { rounds: number; failures: number }) => number)
  /** Before the first round; it starts at once by default. */
  firstAfterMs?: number
  /** A round is skipped while this is true: `isModalOpen`, `() => document.hidden`. */
  paused?: () => boolean
  onError?: (error: unknown) => void
}

export interface StopPoll {
  (): void
  /** Runs a round now, or right after the one that is running. */
  now: () => void
}

/**
 * Repeats `round` until it is stopped or returns `'done'`. Rounds never overlap, and one that throws doesn't end the
 * loop; `failures` counts those in a row, for backoff.
 */
export function poll(
  round: (signal: AbortSignal) => Promise<unknown>,
  { everyMs, firstAfterMs = 0, paused, onError }: PollOptions,
): StopPoll {
  const life = new AbortController()
  const state = { rounds: 0, failures: 0 }
  let timer: ReturnType<typeof setTimeout> | undefined
  let running = false
  let wanted = false

  const stop = () => {
    clearTimeout(timer)
    life.abort()
  }
  const runRound = async () => {
    state.rounds += 1
    try {
      if ((await round(life.signal)) === 'done') stop()
      state.failures = 0
    } catch (error) {
      state.failures += 1
      if (!life.signal.aborted) onError?.(error)
    }
  }
  const turn = async () => {
    clearTimeout(timer)
    running = true
    wanted = false
    if (!paused?.()) await runRound()
    running = false
    if (life.signal.aborted) return
    const pauseMs = typeof everyMs === 'number' ? everyMs : everyMs(state)
    timer = setTimeout(() => void turn(), wanted ? 0 : pauseMs)
  }
  const now = () => {
    if (running) wanted = true
    else if (!life.signal.aborted) void turn()
  }

  if (firstAfterMs > 0) timer = setTimeout(now, firstAfterMs)
  // Deferred, because the first round may already call the stop function that is returned here.
  else queueMicrotask(now)
  return Object.assign(stop, { now })
}

export interface PollUntilOptions extends Omit<PollOptions, 'paused'> {
  timeoutMs: number
  signal?: AbortSignal | undefined
}

/**
 * The first value other than `undefined` that `check` returns; `undefined` once the time is up, even if a check hangs.
 * A check that throws counts as "not yet". Rejects only when `signal` aborts.
 */
export function pollUntil<Value>(
  check: (signal: AbortSignal) => Promise<Value | undefined>,
  { timeoutMs, signal, ...options }: PollUntilOptions,
): Promise<Value | undefined> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const finish = (value?: Value) => {
      stop()
      clearTimeout(limit)
      signal?.removeEventListener('abort', abort)
      resolve(value)
    }
    const abort = () => {
      reject(signal?.reason)
      finish()
    }
    const limit = setTimeout(() => finish(), timeoutMs)
    const stop = poll(async (roundSignal) => {
      const value = await check(roundSignal)
      if (value !== undefined) finish(value)
    }, options)
    signal?.addEventListener('abort', abort)
  })
}
