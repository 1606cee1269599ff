import type { BlockCounts, BucketClient, BucketLog, PostItem } from '#passwords/core/BucketClient.ts'

/** The bucket contract in memory: one block for each post. */
export function memoryChain() {
  const logs: BucketLog[] = []
  let height = 0
  const blocksOf = (bucket: string) => [...new Set(postsTo(bucket).map(({ block }) => block))]
  const countAt = (newest: number, bucket: string) =>
    blocksOf(bucket).filter((block) => block <= newest).length
  const postsTo = (bucket: string) => logs.filter((log) => log.bucket === bucket)

  const chain = {
    logs,
    /** How many of the newest blocks are not final. */
    unfinal: 0,
    /** How many of the newest blocks are unknown to the node that counts. */
    uncounted: 0,
    post: async (items: readonly PostItem[]) => {
      const posted = { tx: `0x${++height}`, block: height }
      logs.push(...items.map(({ bucket, payload }, logIndex) => ({ bucket, payload, logIndex, ...posted })))
      return posted
    },
    blockCount: async (bucket): Promise<number> => countAt(height - chain.uncounted, bucket),
    blockCounts: async (buckets): Promise<BlockCounts> => {
      const block = height - chain.uncounted
      return { counts: buckets.map((bucket) => countAt(block, bucket)), block }
    },
    finalizedBlock: async (): Promise<number> => height - chain.unfinal,
    read: async (bucket, from, count) => {
      const blocks = new Set(blocksOf(bucket).slice(from, from + count))
      return postsTo(bucket).filter(({ block }) => blocks.has(block))
    },
  } satisfies BucketClient & { logs: BucketLog[]; unfinal: number; uncounted: number }
  return chain
}

export type MemoryChain = ReturnType<typeof memoryChain>
