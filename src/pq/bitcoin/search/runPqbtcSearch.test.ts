import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { SEARCH_LOCKTIME_BASE } from '#core/pq/bitcoin/search/searchSpace.ts'
import type { PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'

import type { GrindProgress } from './GrindProgress.ts'
import type { GrindReply } from './GrindRequest.ts'
import { runPqbtcSearch } from './runPqbtcSearch.ts'
import { forgetSearchProgress } from './searchProgress.ts'
import type { GrindWorker } from './spawnGrindWorker.ts'

const stored = new Map<string, string>()
const release = vi.fn<() => Promise<void>>()
const terminate = vi.fn<() => void>()

beforeEach(() => {
  stored.clear()
  vi.clearAllMocks()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  })
  vi.stubGlobal('document', Object.assign(new EventTarget(), { visibilityState: 'visible' }))
  // With two processors reported, the backend has one worker, as the label '1' and the single
  // `terminate` below show.
  vi.stubGlobal('navigator', { hardwareConcurrency: 2, wakeLock: { request: async () => ({ release }) } })
})
afterEach(() => void vi.unstubAllGlobals())

const plan = {
  network: 'testnet4',
  level: 'fast2',
  index: 4,
  keyId: 'k',
  planId: 'p',
  expectedTries: 9,
} as PqbtcPlan

/** Takes the candidate of the third chunk. */
function vault() {
  const nonces: number[] = []
  let chunks = 0
  const handle = {
    // Notes the nonce and gives no job, which is enough because the stub worker never reads it.
    job: async (_: unknown, nonce: number) => void nonces.push(nonce),
    check: async (_: unknown, __: number, candidates: readonly number[]) =>
      ++chunks >= 3 ? candidates.at(-1) : null,
  } as unknown as PqbtcVaultHandle
  return { handle, nonces }
}

/** Each chunk has one candidate. */
function spawn(): GrindWorker {
  let hear: (reply: GrindReply) => void = () => undefined
  return {
    onMessage: (heard) => void (hear = heard),
    onCrash: () => undefined,
    // Answers on a later turn, as a real worker would, with a hit 5 above the start of the chunk.
    post: ({ id, from }) => void setTimeout(() => hear({ id, hits: [from + 5] })),
    terminate,
  }
}

test('a search shows where it stands, keeps the screen on and remembers what it found', async () => {
  const seen: GrindProgress[] = []
  const options = { signal: new AbortController().signal, cpuOnly: true, spawn }
  const { handle } = vault()
  const found = await runPqbtcSearch(handle, plan, { ...options, onProgress: (one) => seen.push(one) })
  // The third chunk starts 2 * 262,144 = 524,288 above the base, and its candidate lies 5 further
  // on.
  const locktime = SEARCH_LOCKTIME_BASE + 2 * 262_144 + 5
  expect(found).toMatchObject({ nonce: 1, locktime, backend: 'cpu' })
  expect(seen).toMatchObject([{ label: '1', hidden: false }, { tries: 2 * 262_144 }])
  // The wake lock is requested asynchronously, so its release may come after the search has
  // returned.
  await vi.waitFor(() => expect(release).toHaveBeenCalledOnce())
  expect(terminate).toHaveBeenCalledOnce()

  const again = await runPqbtcSearch(vaultThatAgrees(), plan, { ...options, onProgress: () => undefined })
  // This key ring has no `job`, so the answer can only come from the stored find.
  expect(again).toMatchObject({ nonce: 1, locktime, tries: 0 })
  forgetSearchProgress(plan)
  expect(stored.size).toBe(0)
})

const vaultThatAgrees = () =>
  ({ check: async (_: unknown, __: number, [only]: number[]) => only }) as unknown as PqbtcVaultHandle

test('a search goes on with its nonce when the key ring takes back what was found', async () => {
  stored.set('zelvar-pqbtc-nonce:k:p', '7')
  // The stub's first `check` yields null, which turns this find down. The search then begins at
  // the stored nonce 7.
  stored.set('zelvar-pqbtc-found:k:p', '{"nonce":6,"locktime":500000001}')
  const { handle, nonces } = vault()
  const options = { signal: new AbortController().signal, cpuOnly: true, spawn, onProgress: () => undefined }
  expect(await runPqbtcSearch(handle, plan, options)).toMatchObject({ nonce: 7 })
  expect(nonces).toEqual([7])
})

test('a search that was cancelled before it began signs nothing and leaves no worker', async () => {
  const options = { signal: AbortSignal.abort(), cpuOnly: true, spawn, onProgress: () => undefined }
  await expect(runPqbtcSearch(vault().handle, plan, options)).rejects.toThrow('The search was cancelled.')
  // The worker exists before the search notices the abort, so it has to be ended even though
  // nothing ran.
  expect(terminate).toHaveBeenCalledOnce()
})
