import { planTradeFee, type TradeFeePlan } from '#core/chains/feeMaths.ts'
import { parseUnitsText } from '#defi/core/unitsText.ts'

import {
  MON,
  NATIVE_TOKEN_ADDRESS,
  payTokensOf,
  type PendleMarket,
  type PendleToken,
} from './pendleMarket.ts'

export interface PendleChoice {
  readonly kind: 'pt' | 'yt'
  readonly side: 'buy' | 'sell'
  /** Addresses; one that is no longer offered gives way to the first that is. */
  readonly market: string
  readonly pay: string
  readonly text: string
  readonly slippageBps: number
}

export const FIRST_CHOICE: PendleChoice = {
  kind: 'pt',
  side: 'buy',
  market: '',
  pay: MON.address,
  text: '',
  slippageBps: 50,
}

export interface PendleTrade {
  readonly market: PendleMarket
  readonly spend: PendleToken
  readonly receive: PendleToken
  readonly amountRaw: bigint
  readonly feePlan: TradeFeePlan
}

export function pendleTradeOf(market: PendleMarket, { kind, side, pay, text }: PendleChoice): PendleTrade {
  const offered = payTokensOf(market)
  const payToken = offered.find(({ address }) => address === pay) ?? offered[0] ?? MON
  const [spend, receive] =
    side === 'buy' ? [payToken, market[kind]] : [market[kind], market.underlying ?? MON]
  const amountRaw = parseUnitsText(text, spend.decimals)
  const tokens = { spendToken: spend.address, receiveToken: receive.address, native: NATIVE_TOKEN_ADDRESS }
  return { market, spend, receive, amountRaw, feePlan: planTradeFee({ ...tokens, side, amountRaw }) }
}
