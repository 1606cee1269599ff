/*
 * Collects an agent's feedback events from the newest blocks of the reputation registry. The span
 * from the current block back to the scan limit, or to the registry's start block if that is
 * later, is cut into windows and read a few at a time, newest first. A log that belongs to the
 * agent becomes a verdict with the time of its block. A window that fails adds to a count and the
 * scan goes on, so `entries` has to be read together with `failed`.
 */
import { getBlock, getBlockNumber } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { readLogs } from '#chains/evm/readLogs.ts'
import { REGISTRY_START_BLOCK, REPUTATION_REGISTRY } from '#config/deployment/agentIdentity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { NEW_FEEDBACK, verdictOf } from '#receipts/anchor/core/feedback.ts'

/** Monad makes about two and a half blocks a second: some twenty minutes. */
export const SCANNED_BLOCKS = 3000n
const WINDOW = 100n
const AT_ONCE = 4

export interface FeedbackEntry {
  readonly verdict: ReturnType<typeof verdictOf>
  /** When its block was made, in seconds. */
  readonly timestamp: number
}

export interface FeedbackScan {
  readonly entries: readonly FeedbackEntry[]
  readonly from: bigint
  readonly to: bigint
  /** Windows that no node would read. */
  readonly failed: number
}

/** The latest feedback of an agent. A window that can't be read leaves a hole, which is counted. */
export async function scanFeedback(
  chain: ChainDescriptor,
  agentId: bigint,
  onProgress: (done: number, total: number) => void,
): Promise<FeedbackScan> {
  const client = evmClient(chain)
  const to = await getBlockNumber(client, { cacheTime: 0 })
  const earliest = to - SCANNED_BLOCKS + 1n
  const from = earliest > REGISTRY_START_BLOCK ? earliest : REGISTRY_START_BLOCK
  const windows: { fromBlock: bigint; toBlock: bigint }[] = []
  // With `to` at 10000 and an old start block, `from` is 7001 and the 30 windows run from
  // 9901–10000 down to 7001–7100, both ends included. When the start block sets `from`, the last
  // window may be shorter.
  for (let toBlock = to; toBlock >= from; toBlock -= WINDOW)
    windows.push({ fromBlock: toBlock - WINDOW + 1n > from ? toBlock - WINDOW + 1n : from, toBlock })

  // Keeps the promise and not the number, so logs of one block that are handled at the same moment
  // share one request.
  const times = new Map<bigint, Promise<number>>()
  const timeOf = (blockNumber: bigint) => {
    const known = times.get(blockNumber)
    const reading = known ?? getBlock(client, { blockNumber }).then(({ timestamp }) => Number(timestamp))
    times.set(blockNumber, reading)
    return reading
  }
  const readWindow = async (window: (typeof windows)[number]): Promise<FeedbackEntry[]> => {
    const query = { address: REPUTATION_REGISTRY, event: NEW_FEEDBACK, args: { agentId }, ...window }
    const logs = (await readLogs(chain, query)).filter(({ args }) => args.agentId === agentId)
    return Promise.all(
      logs.map(async ({ args, blockNumber }) => ({
        verdict: verdictOf(args),
        timestamp: await timeOf(blockNumber),
      })),
    )
  }

  const entries: FeedbackEntry[] = []
  let failed = 0
  let done = 0
  onProgress(0, windows.length)
  for (let at = 0; at < windows.length; at += AT_ONCE)
    await Promise.all(
      windows.slice(at, at + AT_ONCE).map(async (window) => {
        // A block time that can't be read rejects its window too, and none of that window's
        // entries is kept. Windows push as they finish, so `entries` isn't sure to be in block
        // order.
        await readWindow(window).then(
          (found) => entries.push(...found),
          () => (failed += 1),
        )
        onProgress(++done, windows.length)
      }),
    )
  return { entries, from, to, failed }
}
