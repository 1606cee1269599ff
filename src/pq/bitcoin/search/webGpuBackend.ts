import { withTimeout } from '#lib/withTimeout.ts'

import { passesSelfTest, timeRun } from './benchmarkJob.ts'
import { chunkFor } from './chunkFor.ts'
import { createGpuGrind, type GpuGrind } from './createGpuGrind.ts'
import type { GrindBackend } from './GrindBackend.ts'

const LIMIT_MS = 20_000
const TRIAL_BATCH = 2 ** 18

/** Nothing where there is no GPU, or it is too slow or wrong. */
export async function createWebGpuBackend(
  gpu: GPU | undefined = (navigator as { gpu?: GPU }).gpu,
): Promise<GrindBackend | undefined> {
  const trial = await open(gpu, TRIAL_BATCH)
  if (!trial) return undefined
  const isRight = await withTimeout(passesSelfTest(trial.runner), LIMIT_MS, false)
  const rate = isRight ? await withTimeout(timeRun(trial.runner, 2 ** 20), LIMIT_MS) : undefined
  close(trial)
  if (rate === undefined) return undefined

  const batch = gpuBatchSize(rate)
  let current = await open(gpu, batch)
  if (!current) return undefined
  return {
    kind: 'webgpu',
    label: current.adapter,
    parallel: 1,
    chunkSize: 4 * batch,
    runner: async (...args) => {
      if (!current) throw new Error('The GPU is gone.')
      return current.runner(...args)
    },
    restart: async () => {
      close(current)
      current = await open(gpu, batch)
      if (!current) throw new Error('WebGPU did not come back')
    },
    destroy: () => close(current),
  }
}

/** About a quarter of a second of work: the screen needs the GPU too. */
export const gpuBatchSize = (rate: number): number => chunkFor(0.25 * rate, 2 ** 24)

async function open(gpu: GPU | undefined, batch: number): Promise<GpuGrind | undefined> {
  const opening = createGpuGrind(gpu, { batch })
  const opened = await withTimeout(opening, LIMIT_MS)
  // A device that opens after the time limit is closed again.
  if (!opened) opening.then(close, () => undefined)
  return opened
}

function close(grind: GpuGrind | undefined): void {
  try {
    grind?.destroy()
  } catch {
    // A lost device has nothing left to release.
  }
}
