// Signed actions. A refusal throws; so does a lost answer, with the fate `unsure`.

import { withFate } from '#lib/outcome.ts'
import {
  type HlGrouping,
  type HlOrderRequest,
  cancelAction,
  orderAction,
  setAbstractionAction,
  updateLeverageAction,
  withdrawAction,
} from '#trading/hyperliquid/core/actions.ts'
import type { HlMarket } from '#trading/hyperliquid/core/markets.ts'
import {
  type UserAction,
  type UserType,
  l1TypedData,
  splitSignature,
  userTypedData,
} from '#trading/hyperliquid/core/signing.ts'
import type { TypedData } from '#trading/perps/core/typedData.ts'
import type { Trader } from '#trading/perps/Trader.ts'

import { hlPost } from './hlPost.ts'
import { fetchActiveAsset } from './reads.ts'
import { type HlOrderStatus, accepted, orderStatuses, unreadable } from './replies.ts'

let lastNonce = 0

const nextNonce = () => (lastNonce = Math.max(Date.now(), lastNonce + 1))

async function sign({ account, keyring }: Trader, data: TypedData) {
  return splitSignature(await keyring.signTypedData(account.id, JSON.stringify(data)))
}

async function sendL1Action(trader: Trader, action: object): Promise<unknown> {
  const nonce = nextNonce()
  const signature = await sign(trader, l1TypedData(action, nonce))
  return hlPost('/exchange', { action, nonce, signature, vaultAddress: null }, trader.fetch)
}

async function sendUserAction(
  trader: Trader,
  type: UserType,
  build: (nonce: number) => UserAction,
): Promise<void> {
  const nonce = nextNonce()
  const action = build(nonce)
  const signature = await sign(trader, userTypedData(type, action))
  accepted(await hlPost('/exchange', { action, nonce, signature }, trader.fetch))
}

export async function setLeverage(
  trader: Trader,
  market: HlMarket,
  leverage: number,
  isolated: boolean,
): Promise<void> {
  accepted(
    await sendL1Action(
      trader,
      updateLeverageAction(market.asset, !isolated && !market.onlyIsolated, leverage),
    ),
  )
}

/** Whether an order at this leverage would be margined as the ticket says: cross wherever the market allows it. */
export async function hasLeverage(
  { account, fetch }: Trader,
  market: HlMarket,
  leverage: number,
): Promise<boolean> {
  const active = await fetchActiveAsset(account.evmAddress, market.coin, fetch)
  return active?.leverage === leverage && active.isolated === market.onlyIsolated
}

export async function placeOrders(
  trader: Trader,
  orders: readonly HlOrderRequest[],
  grouping: HlGrouping = 'na',
): Promise<HlOrderStatus[]> {
  const statuses = orderStatuses(await sendL1Action(trader, orderAction(orders, grouping)))
  if (statuses.length === 0) throw withFate(unreadable(), 'unsure')
  return statuses
}

export async function cancelOrder(trader: Trader, asset: number, oid: number): Promise<void> {
  orderStatuses(await sendL1Action(trader, cancelAction(asset, oid)))
}

export function enableSingleBalance(trader: Trader): Promise<void> {
  return sendUserAction(trader, 'HyperliquidTransaction:UserSetAbstraction', (nonce) =>
    setAbstractionAction(trader.account.evmAddress, 'unifiedAccount', nonce),
  )
}

/** The venue pays `amount` less its fee to `destination` on Arbitrum. */
export function withdraw(trader: Trader, destination: string, amount: string): Promise<void> {
  return sendUserAction(trader, 'HyperliquidTransaction:Withdraw', (nonce) =>
    withdrawAction(destination, amount, nonce),
  )
}
