// Runs inside a page: the same searches on the GPU and on the processor.
import { grindFilterCpu, Sha256dTop } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import { selfTestJob } from '#pq/bitcoin/search/benchmarkJob.ts'
import { createGpuGrind } from '#pq/bitcoin/search/createGpuGrind.ts'

const FROM = 500_000_000
/** Not a whole number of workgroups. */
const COUNT = 30_001

export async function searchBothWays(): Promise<Record<string, { gpu: string; cpu: string; hits: number }>> {
  const grind = await createGpuGrind((navigator as { gpu?: GPU }).gpu, { batch: 2 ** 14 })
  if (!grind) throw new Error('This browser has no GPU.')
  const plain = selfTestJob()
  const oneBlock = { ...plain.z0, words: [0, ...plain.z0.words.slice(1, 16)], locktimeOffset: 0 }
  const { words } = plain.z1
  const acrossBlocks = {
    ...plain.z1,
    words: [...words.slice(0, 15), 0, 0, ...words.slice(17)],
    locktimeOffset: 62,
  }
  const jobs: Record<string, GrindJob> = {
    'a search like a real one': plain,
    'more hits than one dispatch can hold': { ...plain, prefixBits: 3, prefixes: [1, 5] },
    'a locktime across two blocks': { ...plain, z1: acrossBlocks, z0: oneBlock },
    'whole words': { ...plain, prefixBits: 32, prefixes: wordsThatHit(plain) },
    'no prefixes': { ...plain, prefixes: [] },
  }
  const found = Object.entries(jobs).map(async ([name, job]) => {
    const gpu = await grind.runner(job, FROM, COUNT)
    return [
      name,
      { gpu: String(gpu), cpu: String(grindFilterCpu(job, FROM, COUNT)), hits: gpu.length },
    ] as const
  })
  return Object.fromEntries(await Promise.all(found))
}

function wordsThatHit({ z1, z0 }: GrindJob): number[] {
  const [one, other] = [new Sha256dTop(z1), new Sha256dTop(z0)]
  const words = Array.from({ length: 50 }, (_, at) => {
    const locktime = FROM + 601 * at
    return (one.top(locktime) - other.top(locktime)) >>> 0
  })
  return words.toSorted((a, b) => a - b)
}
