// Both kinds of record open with the same 256-bit word. From its highest bits down: makerId 40, slot 8, flags 8,
// price 32, size 96, orderId 64, index of the operation 8.
import type { Hex } from '#lib/encoding/hex.ts'

export const Outcome = { NONE: 0, COMPLETED_NO_REST: 3, POST_ONLY_NOT_PLACED: 6 } as const

interface OrderWord {
  readonly makerId: bigint
  readonly slot: number
  readonly price: bigint
  readonly orderId: bigint
}

export interface Kuru2BookUpdate extends OrderWord {
  readonly size: bigint
  readonly isBuy: boolean
  /** The order now rests in its slot; otherwise it left the book. */
  readonly isLive: boolean
  readonly outcome: number
  /** The record only reports an outcome. */
  readonly sentinel: boolean
}

export interface Kuru2Trade extends OrderWord {
  readonly fillSize: bigint
  readonly makerIsBuy: boolean
  /** Against the market's passive liquidity, never an account's resting order. */
  readonly passive: boolean
  /** The last record of one taker's match. */
  readonly matchEnd: boolean
  readonly outcome: number
  readonly updatedSize: bigint
  readonly tradeId: bigint
}

export function decodeBookUpdates2(packed: Hex): Kuru2BookUpdate[] {
  return recordsOf(packed, 39, 'BookUpdatesPacked').map((record) => {
    const { flags, ...order } = orderWord(record)
    const isLive = (flags & 0x80) !== 0
    const outcome = (flags >> 1) & 31
    const isBlank = (order.makerId | order.price | order.size | order.orderId) === 0n
    return {
      ...order,
      isBuy: (flags & 1) !== 0,
      isLive,
      outcome,
      sentinel: !isLive && outcome !== Outcome.NONE && isBlank,
    }
  })
}

export function decodeTrades2(packed: Hex): Kuru2Trade[] {
  return recordsOf(packed, 64, 'TradesPacked').map((record) => {
    const { flags, size, ...order } = orderWord(record)
    const second = BigInt(`0x${record.slice(64)}`)
    return {
      ...order,
      fillSize: size,
      makerIsBuy: (flags & 1) !== 0,
      passive: (flags & 2) !== 0,
      matchEnd: (flags & 4) !== 0,
      outcome: flags >> 3,
      updatedSize: second >> 160n,
      tradeId: BigInt.asUintN(64, second),
    }
  })
}

function recordsOf(packed: Hex, bytes: number, event: string): string[] {
  const digits = packed.slice(2)
  const width = bytes * 2
  if (digits.length % width !== 0) throw new Error(`${event} length is not a multiple of ${bytes}.`)
  return Array.from({ length: digits.length / width }, (_, at) => digits.slice(at * width, (at + 1) * width))
}

function orderWord(record: string) {
  const word = BigInt(`0x${record.slice(0, 64)}`)
  const field = (lowest: bigint, bits: number) => BigInt.asUintN(bits, word >> lowest)
  return {
    makerId: field(216n, 40),
    slot: Number(field(208n, 8)),
    flags: Number(field(200n, 8)),
    price: field(168n, 32),
    size: field(72n, 96),
    orderId: field(8n, 64),
  }
}
