/*
 * Looks for a plan's nonce and locktime, starting from what earlier searches stored. A stored find
 * that the key ring confirms is returned at once; otherwise `runGrindSearch` goes on from the
 * stored nonce, on a GPU backend or the processor's. Progress is passed on with the label of the
 * current backend, and the screen and the backends are released however the search ends.
 */
import type { PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import { keepScreenOn } from '#lib/keepScreenOn.ts'

import { createCpuBackend } from './cpuBackend.ts'
import type { GrindBackend } from './GrindBackend.ts'
import type { GrindProgress, GrindResult } from './GrindProgress.ts'
import { measurePqbtcDevice } from './measurePqbtcDevice.ts'
import { runGrindSearch } from './runGrindSearch.ts'
import { keepFound, keepStartNonce, storedFound, storedStartNonce } from './searchProgress.ts'
import { type GrindWorker, spawnGrindWorker } from './spawnGrindWorker.ts'
import { createWebGpuBackend } from './webGpuBackend.ts'

export interface PqbtcSearchOptions {
  /** Its abort cancels the search, which then fails with `PqbtcCancelled`. */
  signal: AbortSignal
  onProgress: (progress: GrindProgress) => void
  cpuOnly?: boolean
  spawn?: () => GrindWorker
}

/** Finds the nonce and locktime with which a planned spend can be signed, on the fastest part of this device. */
export async function runPqbtcSearch(
  handle: PqbtcVaultHandle,
  plan: PqbtcPlan,
  { signal, onProgress, cpuOnly = false, spawn = spawnGrindWorker }: PqbtcSearchOptions,
): Promise<GrindResult> {
  const { network, level, index, planId, expectedTries } = plan
  const ref = { network, level, index, planId }
  // An aborted search skips the stored find and goes on to `runGrindSearch`, which throws the
  // cancellation.
  const found = signal.aborted ? undefined : storedFound(plan)
  if (found) {
    const { nonce, locktime } = found
    const confirmed = await handle.check(ref, nonce, [locktime]).catch(() => null)
    if (confirmed === locktime)
      return { ...found, tries: 0, seconds: 0, candidates: 1, restarts: 0, backend: 'cpu' }
  }

  const first = (cpuOnly ? undefined : await fastGpu(spawn)) ?? (await createCpuBackend(spawn))
  let current: GrindBackend = first
  const letScreenSleep = keepScreenOn()
  try {
    const result = await runGrindSearch(handle, ref, first, {
      expectedTries,
      signal,
      startNonce: storedStartNonce(plan),
      // Stores the nonce that comes next, so one broken off halfway is searched again from its
      // start.
      onNonce: (nonce) => keepStartNonce(plan, nonce),
      onBackend: (backend) => (current = backend),
      ...(first.kind === 'webgpu' && { fallback: () => createCpuBackend(spawn) }),
      onProgress: (report) =>
        onProgress({ ...report, label: current.label, hidden: document.visibilityState === 'hidden' }),
    })
    keepFound(plan, result)
    return result
  } finally {
    letScreenSleep()
    current.destroy()
    // After a fallback `runGrindSearch` has already destroyed `first`, so a backend's `destroy`
    // must bear a second call.
    if (first !== current) first.destroy()
  }
}

/** Unless the processor was measured to be faster. */
async function fastGpu(spawn: () => GrindWorker): Promise<GrindBackend | undefined> {
  const measured = await measurePqbtcDevice(false, spawn).catch(() => undefined)
  // A failed measurement doesn't rule the GPU out; one that found no GPU, or a slower one, does.
  if (measured && !(measured.gpu && measured.gpu.rate >= measured.cpu.rate)) return undefined
  return createWebGpuBackend().catch(() => undefined)
}
