import type { AbiEvent, GetLogsParameters, GetLogsReturnType } from 'viem'
import { getBlockNumber, getLogs } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { silentLast } from '#lib/endpoints.ts'

import { wordsOf } from './broadcastOutcome.ts'
import { evmClient } from './evmClient.ts'

export interface LogQuery<Event extends AbiEvent> {
  readonly address: Hex | Hex[]
  readonly event: Event
  /** Values of the event's indexed arguments. */
  readonly args?: GetLogsParameters<Event>['args']
  readonly fromBlock: bigint
  /** Included; the newest block by default. */
  readonly toBlock?: bigint
  /** Blocks per request. The default is what Monad's public nodes allow. */
  readonly windowBlocks?: bigint
  /** Stops asking once it has this many. */
  readonly limit?: number
  readonly signal?: AbortSignal | undefined
}

export type EventLog<Event extends AbiEvent> = GetLogsReturnType<Event, [Event], true>[number]

const TOO_WIDE = /range|too (?:many|large|wide|big)|more than \d|response size|limited to/i
const RATE_LIMITED = /too many requests|rate.?limit/i

/**
 * The decoded logs of one event, read in windows that shrink when a node finds them too wide. Throws when a window can't
 * be read, since a list with a hole would look complete.
 */
export async function readLogs<const Event extends AbiEvent>(
  chain: ChainDescriptor,
  query: LogQuery<Event>,
): Promise<EventLog<Event>[]> {
  const { address, event, args, limit = Infinity, signal } = query
  const client = evmClient(chain)
  let low = query.fromBlock < 0n ? 0n : query.fromBlock
  const high = query.toBlock ?? (await getBlockNumber(client, { cacheTime: 0 }))
  let width = query.windowBlocks ?? 100n
  let found: EventLog<Event>[] = []
  while (low <= high && found.length < limit) {
    signal?.throwIfAborted()
    if (width > high - low + 1n) width = high - low + 1n
    const filter = { address, event, args, fromBlock: low, toBlock: low + width - 1n, strict: true }
    try {
      const logs = (await getLogs(
        client,
        filter as unknown as GetLogsParameters,
      )) as unknown as EventLog<Event>[]
      found = found.concat(logs.filter(({ removed }) => !removed))
    } catch (error) {
      const words = wordsOf(error)
      if (width === 1n || !TOO_WIDE.test(words) || RATE_LIMITED.test(words)) throw error
      width /= 2n
      continue
    }
    low += width
  }
  return found.slice(0, limit)
}

/** For logs that the chain says exist. A node that shows none has lost them or is behind, so up to two others are asked. */
export async function readKnownLogs<const Event extends AbiEvent>(
  chain: ChainDescriptor,
  query: LogQuery<Event>,
): Promise<EventLog<Event>[]> {
  let logs = await readLogs(chain, query)
  for (const node of silentLast(chain.rpcs).slice(1, 3)) {
    if (logs.length > 0) break
    logs = await readLogs({ ...chain, rpcs: [node] }, query).catch(() => [])
  }
  return logs
}
