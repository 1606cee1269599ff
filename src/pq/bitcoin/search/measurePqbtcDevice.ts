/*
 * Measures how many tries per second the processor and then the GPU manage, and draws from these
 * rates which backend a search would use and which level suits the device. The measurement is a
 * promise shared by later callers, and a backend made for it is destroyed as soon as its rate is
 * known.
 */
import { SEARCH_LOCKTIME_BASE, SEARCH_LOCKTIME_SPAN } from '#core/pq/bitcoin/search/searchSpace.ts'
import type { PqbtcLevel } from '#core/pq/bitcoin/vaultRecords.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { benchmarkJob } from './benchmarkJob.ts'
import { createCpuBackend } from './cpuBackend.ts'
import type { GrindBackend } from './GrindBackend.ts'
import { type SearchEstimate, searchEstimate } from './searchEstimate.ts'
import type { GrindWorker } from './spawnGrindWorker.ts'
import { createWebGpuBackend } from './webGpuBackend.ts'

/** How fast this device searches, in tries per second. */
export interface PqbtcDeviceInfo {
  gpu: { rate: number; adapter: string } | null
  cpu: { rate: number; threads: number }
  measuredAt: number
}

const MEASURED_MS = 1500
const GPU_LIMIT_MS = 30_000

let shared: Promise<PqbtcDeviceInfo> | undefined

/** Once for the life of the page. `force` measures again; a failure is forgotten. */
export function measurePqbtcDevice(force = false, spawn?: () => GrindWorker): Promise<PqbtcDeviceInfo> {
  if (shared && !force) return shared
  const measuring = measure(spawn)
  shared = measuring
  measuring.catch(() => {
    // Clears only its own promise: a forced measurement may have replaced it in the meantime.
    if (shared === measuring) shared = undefined
  })
  return measuring
}

async function measure(spawn?: () => GrindWorker): Promise<PqbtcDeviceInfo> {
  const cpu = await withBackend(await createCpuBackend(spawn), async (backend) => ({
    rate: await measureBackendRate(backend, MEASURED_MS),
    threads: Number(backend.label) || backend.parallel,
  }))
  // A GPU that can't be set up counts as none, while a failure of the processor's backend fails
  // the whole measurement.
  const gpuBackend = await createWebGpuBackend().catch(() => undefined)
  const gpu =
    gpuBackend &&
    (await withBackend(gpuBackend, async (backend) => ({
      rate: await withTimeout(measureBackendRate(backend, MEASURED_MS), GPU_LIMIT_MS, 0),
      adapter: backend.label,
    })))
  return { gpu: gpu && gpu.rate > 0 ? gpu : null, cpu, measuredAt: Date.now() }
}

async function withBackend<Result>(
  backend: GrindBackend,
  work: (backend: GrindBackend) => Promise<Result>,
): Promise<Result> {
  try {
    return await work(backend)
  } finally {
    backend.destroy()
  }
}

/** Tries per second, over so many milliseconds of work after a short warm-up. */
export async function measureBackendRate(backend: GrindBackend, milliseconds = 2000): Promise<number> {
  const { chunkSize, parallel, runner } = backend
  const job = benchmarkJob()
  await runner(job, SEARCH_LOCKTIME_BASE, Math.min(chunkSize, 65_536))
  const round = chunkSize * parallel
  const start = performance.now()
  let tries = 0
  // A round begins only if it fits in the locktime span, so a fast device may stop before the time
  // is up. Rounds run to their end and may overshoot the limit, so the elapsed time is read again
  // afterwards.
  while (performance.now() - start < milliseconds && tries + round < SEARCH_LOCKTIME_SPAN) {
    // With 4 lanes of 1,000 tries, the second round starts 4,000 above the base, and its lanes at
    // 4,000, 5,000, 6,000 and 7,000.
    const from = SEARCH_LOCKTIME_BASE + tries
    await Promise.all(
      Array.from({ length: parallel }, (_, lane) => runner(job, from + lane * chunkSize, chunkSize)),
    )
    tries += round
  }
  const seconds = (performance.now() - start) / 1000
  return seconds > 0 ? tries / seconds : 0
}

/** What a search would run on, and how long it may take. */
export function pickEstimateBackend(
  { gpu, cpu }: PqbtcDeviceInfo,
  expectedTries: number,
  forceCpu = false,
): { kind: 'webgpu' | 'cpu'; rate: number; estimate: SearchEstimate } {
  // Equal rates go to the GPU.
  const usesGpu = !forceCpu && gpu !== null && gpu.rate > 0 && gpu.rate >= cpu.rate
  const rate = usesGpu ? gpu.rate : cpu.rate
  return { kind: usesGpu ? 'webgpu' : 'cpu', rate, estimate: searchEstimate(expectedTries, rate) }
}

/** The level whose search a device can be asked to do. */
export function defaultPqbtcLevel(info: PqbtcDeviceInfo | undefined): Extract<PqbtcLevel, 'fast2' | 'slow2'> {
  // A GPU with a rate above 0 is enough, however slow. Without a measurement the answer is
  // `fast2`.
  const isQuick = info !== undefined && ((info.gpu?.rate ?? 0) > 0 || info.cpu.rate >= 8_000_000)
  return isQuick ? 'slow2' : 'fast2'
}
