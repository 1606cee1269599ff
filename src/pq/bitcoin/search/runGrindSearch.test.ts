/*
 * Runs `runGrindSearch` on fake timers, against a stub key ring and runners that succeed, fail or
 * hang, and checks results, reports and the order of events. The `search` helper starts a search,
 * moves the clock on and turns the outcome into a result or an error message, so that a test can
 * inspect a failure without catching it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import { SEARCH_LOCKTIME_BASE, SEARCH_LOCKTIME_SPAN } from '#core/pq/bitcoin/search/searchSpace.ts'
import { inPageBackend } from '#pq/bitcoin/testing/inPageBackend.ts'

import type { GrindBackend, GrindRunner } from './GrindBackend.ts'
import { type GrindReport, type GrindSearchOptions, runGrindSearch } from './runGrindSearch.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const REF = { network: 'testnet4', level: 'fast2', index: 3 } as const
/**
 * Four chunks of this size cover the locktimes of one nonce; the counts and seconds expected below
 * rest on that.
 */
const CHUNK = 2 ** 27
const job = (nonce: number) => ({ sequence: nonce }) as GrindJob

/** A key ring that takes one locktime of one nonce. */
function vaultThatTakes(nonce: number, offset: number) {
  const asked: [nonce: number, candidates: number][] = []
  return {
    asked,
    job: async (_: unknown, next: number) => job(next),
    check: async (_: unknown, of: number, candidates: readonly number[]) => {
      asked.push([of, candidates.length])
      const wanted = SEARCH_LOCKTIME_BASE + offset
      return of === nonce && candidates.includes(wanted) ? wanted : null
    },
  }
}

/** Each chunk takes a second and has one candidate, its last locktime. */
const steady: GrindRunner = (_, from, count) =>
  new Promise((resolve) => setTimeout(() => resolve([from + count - 1]), 1000))

async function search(
  vault: Parameters<typeof runGrindSearch>[0],
  backend: Partial<GrindBackend>,
  options: Partial<GrindSearchOptions> = {},
) {
  const reports: GrindReport[] = []
  const events: string[] = []
  const running = runGrindSearch(
    vault,
    REF,
    inPageBackend({ chunkSize: CHUNK, runner: steady, ...backend }),
    {
      expectedTries: 1e9,
      signal: new AbortController().signal,
      onProgress: (report) => reports.push(report),
      onNonce: (next) => events.push(`nonce ${next}`),
      onBackend: ({ kind }, reason) => events.push(`${reason} ${kind}`),
      ...options,
    },
  )
  // Both handlers are attached before the clock moves, so a search that fails meanwhile causes no
  // unhandled rejection.
  const settled = running.then(
    (result) => ({ result, error: undefined }),
    (error: Error) => ({ result: undefined, error: error.message }),
  )
  // An hour outlasts the watchdogs of 45 and 120 seconds, so hung runs are given up within it.
  await vi.advanceTimersByTimeAsync(3_600_000)
  return { ...(await settled), reports, events }
}

test('nonce after nonce, until the key ring takes a locktime', async () => {
  const vault = vaultThatTakes(2, 2 * CHUNK - 1)
  const { result, reports, events } = await search(vault, {})
  // Nonce 1 takes four chunks without success, and nonce 2 succeeds at the end of its second. That
  // makes six chunks, with one second and one candidate each.
  expect(result).toEqual({
    nonce: 2,
    locktime: SEARCH_LOCKTIME_BASE + 2 * CHUNK - 1,
    tries: SEARCH_LOCKTIME_SPAN + 2 * CHUNK,
    seconds: 6,
    candidates: 6,
    restarts: 0,
    backend: 'cpu',
  })
  expect(events).toEqual(['start cpu', 'nonce 2'])
  // The chunk that solves the spend is not reported, so the last report comes from the fifth
  // chunk.
  expect(reports.at(-1)).toMatchObject({
    tries: SEARCH_LOCKTIME_SPAN + CHUNK,
    rate: CHUNK,
    elapsed: 5,
    nonce: 2,
    remaining: { typical: 1e9 / CHUNK },
  })
})

test('the key ring gets no more candidates at once than it takes', async () => {
  const vault = vaultThatTakes(1, 140_000)
  const runner: GrindRunner = async (_, from) => Array.from({ length: 150_000 }, (__, at) => from + at)
  const { result } = await search(vault, { runner })
  // 150,000 hits are split into 65,536, 65,536 and 18,928. Offset 140,000 lies beyond the first
  // 131,072, so only the third batch holds the wanted locktime.
  expect(vault.asked).toEqual([
    [1, 65_536],
    [1, 65_536],
    [1, 18_928],
  ])
  // Tries count up to and including the locktime found, but candidates count all hits of the run.
  expect(result).toMatchObject({ tries: 140_001, candidates: 150_000 })
})

/** The first runs go wrong, each in its way; then all is well. */
function troubled(...troubles: ('fails' | 'hangs')[]) {
  const done: number[] = []
  const runner: GrindRunner = async (given, from, count, signal) => {
    const trouble = troubles.shift()
    if (trouble === 'fails') throw new Error('the device was lost')
    // Never settles and ignores its signal, so only the watchdog or the end of the wave frees the
    // lane.
    if (trouble === 'hangs') return new Promise(() => undefined)
    const hits = await steady(given, from, count, signal)
    // The range of an aborted run is given back and tried again, so noting it here would list it
    // twice.
    if (!signal?.aborted) done.push(from)
    return hits
  }
  return { runner, done }
}

/**
 * With the last locktime as the solution, a search must cover the whole nonce, and its tries equal
 * the span.
 */
const LAST = SEARCH_LOCKTIME_SPAN - 1

test.each([1, 3])('with %i lanes, what a stall interrupts is tried again, once', async (parallel) => {
  const { runner, done } = troubled('hangs', 'fails')
  const { result, events } = await search(vaultThatTakes(1, LAST), { runner, parallel })
  expect(result?.tries).toBe(SEARCH_LOCKTIME_SPAN)
  expect(done.toSorted((one, other) => one - other)).toEqual(
    [0, 1, 2, 3].map((chunk) => SEARCH_LOCKTIME_BASE + chunk * CHUNK),
  )
  // One lane meets the two troubles in separate waves and restarts twice. With three lanes both
  // fall into the first wave, and one restart covers them.
  expect(events.filter((event) => event === 'restart cpu').length).toBeGreaterThan(0)
})

const fallback = async () => inPageBackend({ chunkSize: CHUNK, runner: steady })

// The columns are the title, the troubles in order, changes to the backend and to the options, the
// expected error message and the events after `start`.
test.each<
  [
    string,
    Parameters<typeof troubled>,
    Partial<GrindBackend>,
    Partial<GrindSearchOptions>,
    string | undefined,
    string[],
  ]
>([
  [
    'three failures',
    ['fails', 'fails', 'fails'],
    {},
    {},
    undefined,
    ['restart cpu', 'restart cpu', 'restart cpu'],
  ],
  [
    'a fourth',
    ['fails', 'fails', 'fails', 'fails'],
    {},
    {},
    'the device was lost',
    ['restart cpu', 'restart cpu', 'restart cpu'],
  ],
  [
    'stalls only',
    ['hangs', 'hangs'],
    {},
    { maxRestarts: 1 },
    'The search stopped making progress on this device.',
    ['restart cpu'],
  ],
  [
    'a GPU that is gone',
    ['hangs', 'fails'],
    { kind: 'webgpu' },
    { maxRestarts: 1, fallback },
    undefined,
    ['restart webgpu', 'fallback cpu'],
  ],
])('%s', async (_, troubles, backend, options, said, expected) => {
  const { runner } = troubled(...troubles)
  const { error, events } = await search(vaultThatTakes(1, LAST), { ...backend, runner }, options)
  expect(error).toBe(said)
  expect(events.slice(1)).toEqual(expected)
})

test('a run that succeeds lets the next failures count anew', async () => {
  const calls = ['fails', 'fails', 'fails', 'works', 'fails', 'fails', 'fails']
  const runner: GrindRunner = async (...args) => {
    if (calls.shift() === 'fails') throw new Error('lost')
    return steady(...args)
  }
  const { result } = await search(vaultThatTakes(1, LAST), { runner })
  // All six failures are counted here, though the limit is three: it applies only to failures
  // since a run last succeeded.
  expect(result?.restarts).toBe(6)
})

test('a cancelled search ends at once and says so', async () => {
  const control = new AbortController()
  setTimeout(() => control.abort(), 2500)
  const { error, reports } = await search(vaultThatTakes(9, 0), {}, { signal: control.signal })
  expect(error).toBe('The search was cancelled. Nothing was signed.')
  // Chunks end after one and two seconds; the third is under way when the abort comes at 2.5
  // seconds.
  expect(reports).toHaveLength(2)
})

test("the key ring's refusal ends the search", async () => {
  const vault = { ...vaultThatTakes(9, 0), check: () => Promise.reject(new Error('Wallet is locked')) }
  const { error, events } = await search(vault, { parallel: 2 })
  // No restart appears among the events, because a refusal is not treated as a failure of the
  // device.
  expect([error, events]).toEqual(['Wallet is locked', ['start cpu']])
})
