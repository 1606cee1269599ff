import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { KURU2_MARKET_ABI } from '#portfolio/kuru/core/kuru2Abi.ts'
import { type Landed, marketEvents, type RawLog } from '#trading/kuru/marketEvents.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'

import {
  decodeBookUpdates2,
  decodeTrades2,
  type Kuru2BookUpdate,
  type Kuru2Trade,
  Outcome,
} from './packedRecords.ts'

export interface SlotOrder {
  readonly slot: number
  readonly orderId: bigint
}

/** In book units; `isBuy` is the account's own side. */
export interface BookOrder {
  readonly orderId: bigint
  readonly isBuy: boolean
  readonly price: bigint
  readonly size: bigint
}

/** What one transaction did for one account in one market. */
export interface Kuru2Receipt {
  hash: Hex
  placed: (BookOrder & SlotOrder)[]
  removed: SlotOrder[]
  takerFills: BookOrder[]
  makerFills: BookOrder[]
  outcomes: number[]
}

export function parseKuru2Receipt(
  hash: Hex,
  market: string,
  accountId: bigint,
  logs: readonly RawLog[],
): Kuru2Receipt {
  const receipt: Kuru2Receipt = {
    hash,
    placed: [],
    removed: [],
    takerFills: [],
    makerFills: [],
    outcomes: [],
  }
  for (const event of marketEvents(KURU2_MARKET_ABI, market, logs)) {
    const isSender = BigInt(event.args.accountId) === accountId
    if (event.eventName === 'BookUpdatesPacked')
      for (const update of decodeBookUpdates2(event.args.packedUpdates))
        noteUpdate(receipt, update, accountId, isSender)
    else
      for (const trade of decodeTrades2(event.args.packedTrades))
        noteTrade(receipt, trade, accountId, isSender)
  }
  return receipt
}

/** For a transaction that is in a block: malformed logs must not make it a failure, so they read as no logs. */
export function readKuru2Receipt(
  { transactionHash: hash, logs }: Landed,
  market: string,
  accountId: bigint,
): Kuru2Receipt {
  const parse = (some: readonly RawLog[]) => parseKuru2Receipt(hash, market, accountId, some)
  return attempt(() => parse(logs)) ?? parse([])
}

function noteUpdate(receipt: Kuru2Receipt, update: Kuru2BookUpdate, accountId: bigint, isSender: boolean) {
  const { orderId, slot, isBuy, price, size, outcome, sentinel } = update
  if (!sentinel && update.makerId !== accountId) return
  if (isSender && outcome !== Outcome.NONE) receipt.outcomes.push(outcome)
  if (sentinel) return
  if (update.isLive) {
    receipt.placed = [
      ...receipt.placed.filter((order) => order.slot !== slot),
      { orderId, slot, isBuy, price, size },
    ]
  } else {
    receipt.placed = receipt.placed.filter((order) => order.orderId !== orderId)
    receipt.removed.push({ orderId, slot })
  }
}

function noteTrade(receipt: Kuru2Receipt, trade: Kuru2Trade, accountId: bigint, isSender: boolean) {
  const { orderId, price, fillSize: size, makerIsBuy, outcome } = trade
  if (isSender) {
    receipt.takerFills.push({ orderId, price, size, isBuy: !makerIsBuy })
    if (trade.matchEnd && outcome !== Outcome.NONE) receipt.outcomes.push(outcome)
  } else if (!trade.passive && trade.makerId === accountId)
    receipt.makerFills.push({ orderId, price, size, isBuy: makerIsBuy })
}

export function describePlacement({ placed, takerFills, outcomes }: Kuru2Receipt): string {
  const nothingRests = outcomes.includes(Outcome.COMPLETED_NO_REST)
  if (outcomes.includes(Outcome.POST_ONLY_NOT_PLACED)) return t('kuru.place.postOnlyNotPlaced')
  if (placed.length > 0) return t(takerFills.length > 0 ? 'kuru.place.partRest' : 'kuru.place.resting')
  if (takerFills.length > 0) return t(nothingRests ? 'kuru.place.partNoRest' : 'kuru.place.filled')
  return t(nothingRests ? 'kuru.place.crossNoFill' : 'kuru.place.none')
}
