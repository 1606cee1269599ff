/*
 * Tests the search backends, their measurement and the texts about speed and time, with fakes in
 * place of workers, the phone's plugin and the GPU. Where hits matter, they are compared with
 * those of `grindFilterCpu`, which serves as the reference. Tests that measure speed run on fake
 * timers, so their rates come out as round figures that can be worked out by hand.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'

import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import { fakeSearchPlugin, type SearchPlugin } from '#pq/bitcoin/testing/fakeSearchPlugin.ts'
import { inPageBackend } from '#pq/bitcoin/testing/inPageBackend.ts'

import { selfTestJob } from './benchmarkJob.ts'
import { createCpuWorkerBackend, grindWorkerCount } from './cpuBackend.ts'
import { createWorkerPool } from './createWorkerPool.ts'
import { answerGrind, type GrindReply, type GrindRequest } from './GrindRequest.ts'
import {
  defaultPqbtcLevel,
  measureBackendRate,
  measurePqbtcDevice,
  pickEstimateBackend,
} from './measurePqbtcDevice.ts'
import { createNativeGrindBackend, createNativeGrindRunner, nativeChunkSize } from './nativeBackend.ts'
import { splitDuration, tryRateText } from './searchTexts.ts'
import type { GrindWorker } from './spawnGrindWorker.ts'
import { gpuBatchSize } from './webGpuBackend.ts'

const FROM = 500_000_000
/**
 * The filter refuses a prefix width of 0, which gives the tests an error they can count on.
 */
const badJob = { ...selfTestJob(), prefixBits: 0 }

/** A worker that answers when the test lets it. */
function fakeWorker() {
  // Every posted request is kept in order, so tests can count them and see which worker got what.
  const requests: GrindRequest[] = []
  let hear: (reply: GrindReply) => void = () => undefined
  let crash: (error: Error) => void = () => undefined
  const terminate = vi.fn<() => void>()
  return {
    requests,
    terminate,
    // Replies to the latest request with real hits or a real failure. It needs a request to be
    // there already.
    answer: () => hear(answerGrind(requests.at(-1) as GrindRequest)),
    crash: () => crash(new Error('out of memory')),
    post: (request: GrindRequest) => void requests.push(request),
    onMessage: (heard: typeof hear) => void (hear = heard),
    onCrash: (heard: typeof crash) => void (crash = heard),
  }
}

describe('workers', () => {
  test('get one run each, and the next as soon as they are free', async () => {
    const [one, other] = [fakeWorker(), fakeWorker()]
    const runner = createWorkerPool([one, other])
    const job = selfTestJob()
    // Three runs for two workers, so the third has to wait.
    const runs = [0, 1, 2].map((at) => runner(job, FROM + at * 1000, 1000))
    await vi.waitFor(() => expect([one.requests.length, other.requests.length]).toEqual([1, 1]))
    one.answer()
    // The worker that answered gets the waiting run, while the other is still busy with its first.
    await vi.waitFor(() => expect(one.requests).toHaveLength(2))
    one.answer()
    other.answer()
    // The runs cover neighbouring ranges and `Promise.all` keeps their order, so joined they equal
    // a single run over all 3000 locktimes.
    expect((await Promise.all(runs)).flat()).toEqual(grindFilterCpu(job, FROM, 3000))
    expect(new Set([...one.requests, ...other.requests].map(({ id }) => id)).size).toBe(3)
  })

  test('say what went wrong', async () => {
    const worker = fakeWorker()
    const runner = createWorkerPool([worker])
    const refused = runner(badJob, FROM, 1)
    // Nothing is awaited before this, so the pool has to post to a free worker within the call
    // itself.
    worker.answer()
    await expect(refused).rejects.toThrow('bad prefix width')
    const lost = runner(selfTestJob(), FROM, 1)
    // A refused job costs just its own run, as the run after it shows. A crash also fails whatever
    // is asked later, with the same error.
    worker.crash()
    await expect(lost).rejects.toThrow('out of memory')
    await expect(runner(selfTestJob(), FROM, 1)).rejects.toThrow('out of memory')
    expect(() => createWorkerPool([])).toThrow('no workers')
  })

  test('are replaced when the search starts anew', async () => {
    const workers: ReturnType<typeof fakeWorker>[] = []
    const backend = createCpuWorkerBackend(2, () => {
      const worker = fakeWorker()
      workers.push(worker)
      return worker
    })
    await backend.restart()
    backend.destroy()
    // Two workers from the start and two from the restart, each ended exactly once: the first pair
    // by `restart`, the second by `destroy`.
    expect(workers.map(({ terminate }) => terminate.mock.calls.length)).toEqual([1, 1, 1, 1])
  })

  test.each([
    [1, 1],
    [2, 1],
    [8, 7],
    [64, 16],
    ['many', 3],
  ])('with %s processors there are %i', (processors, count) => {
    expect(grindWorkerCount(processors)).toBe(count)
  })
})

describe("the phone's own search", () => {
  test('is trusted once it found what ours finds', async () => {
    const { calls } = fakeSearchPlugin()
    const backend = await createNativeGrindBackend()
    expect(backend).toMatchObject({ kind: 'cpu', label: '6', parallel: 1 })
    const job = selfTestJob()
    // Creating the backend may call the plugin too; clearing the list leaves the calls of the two
    // runs below. Both pass the same job object, so it is loaded once.
    calls.length = 0
    for (const from of [FROM, FROM + 5000])
      expect(await backend?.runner(job, from, 5000)).toEqual(grindFilterCpu(job, from, 5000))
    expect(calls).toEqual(['load', 'run', 'run'])
  })

  // Each case changes one thing about a plugin that would otherwise pass. Even a rejected load has
  // to end in undefined, not in an error, so that the caller can turn to workers.
  test.each<[string, Partial<SearchPlugin>]>([
    ['is missing', { info: () => ({ available: false, threads: 6, backend: '' }) }],
    ['has no threads', { info: () => ({ available: true, threads: 0, backend: '' }) }],
    ['finds something else', { run: () => ({ hits: [FROM] }) }],
    ['fails', { load: () => Promise.reject(new Error('no memory')) as unknown as undefined }],
  ])('is left alone when it %s', async (_, change) => {
    fakeSearchPlugin(change)
    expect(await createNativeGrindBackend()).toBeUndefined()
  })

  test('stops when it is told to', async () => {
    let finish = (_: { hits: number[] }): void => undefined
    const { calls } = fakeSearchPlugin({
      // This run ends only when `cancel` is called, so the test would hang if the abort didn't
      // reach the plugin.
      run: () => new Promise((resolve) => (finish = resolve)),
      cancel: () => finish({ hits: [] }),
    })
    const control = new AbortController()
    const run = createNativeGrindRunner()(selfTestJob(), FROM, 1000, control.signal)
    await vi.waitFor(() => expect(calls).toContain('run'))
    control.abort()
    expect(await run).toEqual([])
    // The signal is aborted before this run begins, so no abort event will come to end it.
    expect(await createNativeGrindRunner()(selfTestJob(), FROM, 1000, control.signal)).toEqual([])
  })
})

test('work is cut to what the device does in a moment', () => {
  // A rate of 0 or NaN gets the smallest size, 2 ** 18, while a very high one ends at 2 ** 24 on
  // the GPU and 2 ** 26 in the native search.
  expect([4e6, 1e10, 0].map(gpuBatchSize)).toEqual([2 ** 19, 2 ** 24, 2 ** 18])
  expect([1e6, 1e9, NaN].map(nativeChunkSize)).toEqual([2 ** 18, 2 ** 26, 2 ** 18])
})

describe('the measured device', () => {
  test('is measured once for all who ask, and again after a failure', async () => {
    // Three processors make two workers, and this navigator has no `gpu`, hence the null below.
    vi.stubGlobal('navigator', { hardwareConcurrency: 3 })
    vi.useFakeTimers()
    onTestFinished(() => {
      vi.useRealTimers()
      vi.unstubAllGlobals()
    })
    let hasFailed = false
    const spawn = vi.fn<() => GrindWorker>(() => {
      let hear: (reply: GrindReply) => void = () => undefined
      return {
        ...fakeWorker(),
        onMessage: (heard) => void (hear = heard),
        post: ({ id }) => {
          // The first measurement gets a failure from every worker, later ones get empty hits,
          // each after 100 ms.
          const reply = hasFailed ? { id, hits: [] } : answerGrind({ id, job: badJob, from: 0, count: 1 })
          setTimeout(() => hear(reply), 100)
        },
      }
    })
    const failed = measurePqbtcDevice(false, spawn).catch((error: Error) => error.message)
    await vi.advanceTimersByTimeAsync(1000)
    expect(await failed).toBe('bad prefix width')
    hasFailed = true
    // The second call joins the measurement that is under way, so both get the very same object.
    const measured = [measurePqbtcDevice(false, spawn), measurePqbtcDevice()]
    await vi.advanceTimersByTimeAsync(5000)
    const [info, same] = await Promise.all(measured)
    // Each of two workers does 262,144 tries in 100 ms, ten times a second: 5,242,880 together.
    expect(info).toMatchObject({ gpu: null, cpu: { rate: 2 * 262_144 * 10, threads: 2 } })
    expect(same).toBe(info)
    // Two workers for the failed measurement and two for the one that worked; the call that joined
    // added none.
    expect(spawn).toHaveBeenCalledTimes(4)
  })

  test('its rate counts all lanes', async () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const runs: number[] = []
    const runner = async (_: GrindJob, from: number) => {
      runs.push(from)
      await new Promise((resolve) => setTimeout(resolve, 20))
      return []
    }
    const measuring = measureBackendRate(inPageBackend({ runner, parallel: 2, chunkSize: 1000 }), 50)
    await vi.advanceTimersByTimeAsync(200)
    // Two lanes of 1000 tries every 20 ms make 100,000 a second; one lane alone would give half.
    expect(await measuring).toBeCloseTo(100_000)
    expect(runs.slice(0, 5)).toEqual([FROM, FROM, FROM + 1000, FROM + 2000, FROM + 3000])
  })

  const info = (gpu: number, cpu: number) => ({
    gpu: gpu > 0 ? { rate: gpu, adapter: 'a GPU' } : null,
    cpu: { rate: cpu, threads: 7 },
    measuredAt: 0,
  })
  // The faster of the two is picked. The last two rows mark the border for a processor alone: 8e6
  // gives `slow2` and one try less gives `fast2`, while the rows with a GPU give `slow2` at lower
  // rates.
  test.each([
    [5e6, 4e6, 'webgpu', 5e6, 'slow2'],
    [3e6, 4e6, 'cpu', 4e6, 'slow2'],
    [0, 8e6, 'cpu', 8e6, 'slow2'],
    [0, 7_999_999, 'cpu', 7_999_999, 'fast2'],
  ])('with %d on the GPU and %d on the processor', (gpu, cpu, kind, rate, level) => {
    // At 5e6 tries a second, 1e9 tries typically take 200 seconds, with 20 as the low and 1000 as
    // the high figure.
    expect(pickEstimateBackend(info(gpu, cpu), 1e9)).toEqual({
      kind,
      rate,
      estimate: { typical: 1e9 / rate, low: 1e8 / rate, high: 5e9 / rate },
    })
    // With the last argument true, the processor's rate counts even where the GPU is faster.
    expect(pickEstimateBackend(info(gpu, cpu), 1e9, true).rate).toBe(cpu)
    expect(defaultPqbtcLevel(info(gpu, cpu))).toBe(level)
  })

  test('what is not measured is slow', () => {
    expect(defaultPqbtcLevel(undefined)).toBe('fast2')
  })
})

// 89.6 still counts as seconds and is rounded to 90, while 100 is shown as minutes with one
// decimal. Times that make no sense have no split.
test.each([
  [0.5, '1 sec'],
  [89.6, '90 sec'],
  [100, '1.7 min'],
  [7200, '2 hr'],
  [129_600, '1.5 day'],
  [-1, undefined],
  [Infinity, undefined],
])('%d seconds are %s', (seconds, text) => {
  const split = splitDuration(seconds)
  expect(split && `${split.n} ${split.unit}`).toBe(text)
})

// Thousands have no decimals. Millions have one below a hundred and none above.
test.each([
  [0, '0'],
  [950, '950'],
  [12_345, '12 k'],
  [12_345_678, '12.3 M'],
  [123_456_789, '123 M'],
  [2.34e9, '2.3 G'],
])('%d tries a second are %s', (rate, text) => {
  expect(tryRateText(rate)).toBe(text)
})
