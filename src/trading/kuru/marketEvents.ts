/*
 * Picks one market's logs out of a receipt and decodes them with the given ABI, keeping their
 * order.
 */
import { type Abi, decodeEventLog, type DecodeEventLogReturnType } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'

export interface RawLog {
  readonly address?: string | undefined
  readonly data: Hex
  readonly topics: readonly Hex[]
}

export interface Landed {
  readonly transactionHash: Hex
  readonly logs: readonly RawLog[]
}

/** What doesn't decode is skipped. */
export function marketEvents<const Events extends Abi>(abi: Events, market: string, logs: readonly RawLog[]) {
  return logs.flatMap(({ address, data, topics }): DecodeEventLogReturnType<Events>[] => {
    // Addresses are compared without regard to case. A log without an address matches no market
    // here, so parseKuruReceipt fills it in beforehand.
    if (address?.toLowerCase() !== market.toLowerCase()) return []
    try {
      return [decodeEventLog({ abi: abi as Abi, data, topics: topics as [Hex, ...Hex[]] }) as never]
    } catch {
      return []
    }
  })
}
