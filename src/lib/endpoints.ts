export interface EndpointRule {
  /** True for a refusal that every server would repeat: no other one is asked. */
  isFinal?: (error: unknown) => boolean
}

/** Asks one server after another until one answers, silent ones last. Throws the last failure, or the first final one. */
export async function askInTurn<Endpoint, Answer>(
  endpoints: readonly Endpoint[],
  ask: (endpoint: Endpoint) => Promise<Answer>,
  { isFinal = () => false }: EndpointRule = {},
): Promise<Answer> {
  let failure: unknown = new Error(NONE)
  for (const endpoint of silentLast(endpoints)) {
    try {
      return await ask(endpoint)
    } catch (error) {
      if (isFinal(error)) throw error
      if (error instanceof Error && error.name === 'TimeoutError') noteSilence(endpoint)
      failure = error
    }
  }
  throw failure
}

/**
 * Asks the first server, and one more whenever `hedgeMs` pass without an answer or one fails. The first answer wins and
 * `signal` ends the others. For reading only: what is sent this way may arrive several times.
 */
export function askHedged<Endpoint, Answer>(
  endpoints: readonly Endpoint[],
  ask: (endpoint: Endpoint, signal: AbortSignal) => Promise<Answer>,
  { hedgeMs = 1200, isFinal = () => false }: EndpointRule & { hedgeMs?: number } = {},
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const race = new AbortController()
    let started = 0
    let running = 0
    let timer: ReturnType<typeof setTimeout> | undefined

    const end = () => {
      clearTimeout(timer)
      race.abort()
    }
    const startNext = () => {
      clearTimeout(timer)
      const endpoint = endpoints[started++]
      if (started > endpoints.length) return
      if (started < endpoints.length) timer = setTimeout(startNext, hedgeMs)
      void run(endpoint as Endpoint)
    }
    const run = async (endpoint: Endpoint) => {
      running += 1
      try {
        resolve(await ask(endpoint, race.signal))
        end()
      } catch (error) {
        running -= 1
        if (race.signal.aborted) return
        const last = running === 0 && started >= endpoints.length
        if (!last && !isFinal(error)) return startNext()
        reject(error)
        end()
      }
    }
    if (endpoints.length === 0) reject(new Error(NONE))
    startNext()
  })
}

const NONE = 'No server is set for this.'

/** For so long a server that gave no answer in time is asked after the others: every read would wait for it first. */
const SILENCE_MS = 5 * 60_000
const silentUntil = new Map<unknown, number>()

export const noteSilence = (endpoint: unknown): void =>
  void silentUntil.set(endpoint, Date.now() + SILENCE_MS)

/** For `askHedged`: a server that was slower than another is asked after it for a while. */
export function noteOvertaken<Answer>(ask: (url: string, signal: AbortSignal) => Promise<Answer>) {
  return async (url: string, signal: AbortSignal): Promise<Answer> => {
    const note = () => noteSilence(url)
    signal.addEventListener('abort', note)
    try {
      return await ask(url, signal)
    } finally {
      signal.removeEventListener('abort', note)
    }
  }
}

/** For so long a node that lags by minutes isn't asked where there is another one. It is rarely back soon. */
const STOPPED_MS = 30 * 60_000
const stoppedUntil = new Map<unknown, number>()

export const noteStopped = (url: string, hasStopped: boolean): void =>
  void stoppedUntil.set(url, hasStopped ? Date.now() + STOPPED_MS : 0)

/** Those to ask, in their order: silent ones last, and none that has stopped, since it may be the first to answer. */
export function silentLast<Endpoint>(urls: readonly Endpoint[]): readonly Endpoint[] {
  const isNoted = (until: ReadonlyMap<unknown, number>) => (url: Endpoint) =>
    (until.get(url) ?? 0) > Date.now()
  const [hasStopped, isSilent] = [isNoted(stoppedUntil), isNoted(silentUntil)]
  const running = urls.some(hasStopped) ? urls.filter((url) => !hasStopped(url)) : urls
  const known = running.length > 0 ? running : urls
  return known.some(isSilent) ? [...known.filter((url) => !isSilent(url)), ...known.filter(isSilent)] : known
}
