import { grindFilterCpu } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import type { GrindBackend } from '#pq/bitcoin/search/GrindBackend.ts'

/** The search without workers, and whatever a test changes about it. */
export function inPageBackend(change: Partial<GrindBackend> = {}): GrindBackend {
  return {
    kind: 'cpu',
    label: '1',
    parallel: 1,
    chunkSize: 65_536,
    runner: async (job, from, count) => grindFilterCpu(job, from, count),
    restart: async () => undefined,
    destroy: () => undefined,
    ...change,
  }
}
