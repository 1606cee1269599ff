/*
 * Runs the search through a plugin of the Android app and offers it as a backend. The plugin is
 * first asked for its threads; then a self-test and a timed run go through the same runner that
 * the backend will use, and the measured rate sets the chunk size. Loading, running and cancelling
 * all address the one plugin, so a cancel names no particular run.
 */
import { callPlugin, isAndroidApp } from '#app/session/platform/nativeShell.ts'
import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import { asRecord } from '#lib/asValue.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { passesSelfTest, timeRun } from './benchmarkJob.ts'
import type { GrindBackend, GrindRunner } from './GrindBackend.ts'
import { chunkFor } from './chunkFor.ts'

const PLUGIN = 'ZaDidod'
const LIMIT_MS = 20_000

export interface NativeGrindInfo {
  backend: string
  threads: number
}

/** The phone app's own search, on threads that the page can't have. Nothing outside it. */
export async function nativeGrindInfo(): Promise<NativeGrindInfo | undefined> {
  if (!isAndroidApp()) return undefined
  try {
    const { available, threads, backend } = asRecord(await callPlugin(PLUGIN, 'info'))
    // The negated comparison turns NaN down too, which `threads < 1` would let through.
    if (available !== true || typeof threads !== 'number' || !(threads >= 1)) return undefined
    return { backend: String(backend), threads }
  } catch {
    return undefined
  }
}

export function createNativeGrindRunner(): GrindRunner {
  let loaded: GrindJob | undefined
  return async (job, from, count, signal) => {
    if (signal?.aborted) return []
    // Compared by identity, so the chunks of one job load it once. `loaded` is set only after the
    // plugin has accepted the job, so a failed load is repeated on the next run.
    if (job !== loaded) {
      const { z1, z0, prefixBits, prefixes } = job
      await callPlugin(PLUGIN, 'load', { z1, z0, prefixBits, prefixes })
      loaded = job
    }
    signal?.addEventListener('abort', cancel)
    try {
      const { hits } = asRecord(await callPlugin(PLUGIN, 'run', { from: from >>> 0, count }))
      if (!Array.isArray(hits)) throw new TypeError('The phone gave no list of hits.')
      // Read as unsigned 32-bit numbers: a hit that arrives as -1 becomes 4,294,967,295.
      return hits.map((hit) => Number(hit) >>> 0)
    } finally {
      signal?.removeEventListener('abort', cancel)
    }
  }
}

/** Nothing where the plugin is missing, too slow or wrong. */
export async function createNativeGrindBackend(): Promise<GrindBackend | undefined> {
  const info = await nativeGrindInfo()
  if (!info) return undefined
  const runner = createNativeGrindRunner()
  if (!(await withTimeout(passesSelfTest(runner), LIMIT_MS, false))) return undefined
  const rate = await withTimeout(timeRun(runner, 2 ** 21), LIMIT_MS)
  if (rate === undefined) return undefined
  return {
    kind: 'cpu',
    label: String(info.threads),
    parallel: 1,
    chunkSize: nativeChunkSize(rate),
    runner,
    restart: async () => cancel(),
    destroy: cancel,
  }
}

/** About half a second of work. */
export const nativeChunkSize = (rate: number): number => chunkFor(0.5 * rate, 2 ** 26)

function cancel(): void {
  callPlugin(PLUGIN, 'cancel').catch(() => undefined)
}
