// An account on Hyperliquid. What can't be read throws: an outage must not look like an account without positions.

import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { type HlAccountView, accountView } from '#trading/hyperliquid/core/account.ts'
import { HL_DEXES } from '#trading/hyperliquid/core/constants.ts'

import { hlInfo } from './hlPost.ts'
import { askEachDex } from './marketReads.ts'
import { unreadable } from './replies.ts'

export async function fetchAccount(address: string, fetch?: Fetch): Promise<HlAccountView> {
  const user = address.toLowerCase()
  const [mode, spot, ...states] = await Promise.all([
    hlInfo({ type: 'userAbstraction', user }, fetch),
    hlInfo({ type: 'spotClearinghouseState', user }, fetch),
    ...askEachDex({ type: 'clearinghouseState', user }, fetch),
  ])
  const lists = [asRecord(spot)['balances'], ...states.map((state) => asRecord(state)['assetPositions'])]
  if (typeof mode !== 'string' || !lists.every(Array.isArray)) throw unreadable()
  return accountView(
    mode,
    spot,
    HL_DEXES.map((dex, at) => ({ dex, state: states[at] })),
  )
}

export type HlOpenOrder = ReturnType<typeof openOrderOf>

/** Newest first. */
export async function fetchOpenOrders(address: string, fetch?: Fetch): Promise<HlOpenOrder[]> {
  const lists = await Promise.all(
    askEachDex({ type: 'frontendOpenOrders', user: address.toLowerCase() }, fetch),
  )
  if (!lists.every(Array.isArray)) throw unreadable()
  return lists
    .flat()
    .map(openOrderOf)
    .toSorted((a, b) => b.timestamp - a.timestamp)
}

function openOrderOf(answer: unknown) {
  const order = asRecord(answer)
  const figure = (name: string) => asNumber(order[name]) ?? 0
  return {
    coin: asText(order['coin']),
    isBuy: order['side'] === 'B',
    sz: figure('sz'),
    limitPx: figure('limitPx'),
    isTrigger: order['isTrigger'] === true,
    orderType: asText(order['orderType']),
    triggerPx: figure('triggerPx'),
    reduceOnly: order['reduceOnly'] === true,
    oid: figure('oid'),
    timestamp: figure('timestamp'),
  }
}

export interface HlActiveAsset {
  readonly leverage: number
  readonly isolated: boolean
  readonly availableLong: number
  readonly availableShort: number
}

/** The account's settings on one market, or nothing when they can't be read. */
export async function fetchActiveAsset(
  address: string,
  coin: string,
  fetch?: Fetch,
): Promise<HlActiveAsset | undefined> {
  const answer = await hlInfo({ type: 'activeAssetData', user: address.toLowerCase(), coin }, fetch).catch(
    () => ({}),
  )
  const { leverage, availableToTrade } = asRecord(answer)
  const { type, value } = asRecord(leverage)
  if (typeof value !== 'number') return undefined
  const [long, short] = asList(availableToTrade).map(asNumber)
  return {
    leverage: value,
    isolated: type === 'isolated',
    availableLong: long ?? 0,
    availableShort: short ?? 0,
  }
}
