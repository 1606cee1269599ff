/*
 * Reads what the venue holds for one address: the account over all exchanges, the open orders, and
 * the leverage and room on one market. `readAccount` settles each reply by itself, fills gaps from
 * the `answers` of an earlier result and hands the mix to `accountView`; a caller that passes
 * `answers` back in keeps the last good replies alive from call to call. `fetchAccount` has no
 * earlier result to lean on, so it is stricter about what is missing.
 */
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { type HlAccountView, accountView } from '#trading/hyperliquid/core/account.ts'
import { HL_DEXES } from '#trading/hyperliquid/core/constants.ts'

import { hlInfo } from './hlPost.ts'
import { askEachDex } from './marketReads.ts'
import { unreadable } from './replies.ts'

/**
 * The replies behind a view, kept so that a later read can reuse one of them and work out all
 * figures anew.
 */
interface HlAnswers {
  readonly mode?: string | undefined
  readonly spot?: unknown
  /** In the order of `HL_DEXES`. */
  readonly states: readonly unknown[]
}

/**
 * 'money' stands for the account mode or the spot balances; an exchange's name stands for its
 * positions, with '' for the main one.
 */
export type HlUnread = 'money' | (typeof HL_DEXES)[number]

export interface HlAccount extends HlAccountView {
  readonly answers: HlAnswers
  /** What didn't answer now: it is as it was in `earlier`, or missing. */
  readonly unread: readonly HlUnread[]
}

/** Each read falls back by itself, so that a failed one hides no position of another exchange. Throws when all fail. */
export async function readAccount(address: string, earlier?: HlAnswers, fetch?: Fetch): Promise<HlAccount> {
  const user = address.toLowerCase()
  // Turns a reply of the wrong shape into a rejection, so that it takes the same fallback as a
  // failed request and doesn't read as an empty account.
  const sound = async (answer: Promise<unknown>, isSound: (value: unknown) => boolean) => {
    const value = await answer
    if (!isSound(value)) throw unreadable()
    return value
  }
  const hasList = (name: string) => (value: unknown) => Array.isArray(asRecord(value)[name])
  // The results keep the order of the requests, so `states[n]` belongs to `HL_DEXES[n]`; the lines
  // below rely on it.
  const [mode, spot, ...states] = await Promise.allSettled([
    sound(hlInfo({ type: 'userAbstraction', user }, fetch), (value) => typeof value === 'string'),
    sound(hlInfo({ type: 'spotClearinghouseState', user }, fetch), hasList('balances')),
    ...askEachDex({ type: 'clearinghouseState', user }, fetch).map((one) =>
      sound(one, hasList('assetPositions')),
    ),
  ])
  const all = [mode, spot, ...states]
  if (all.every(isRejected)) throw all.find(isRejected)?.reason
  // Without `earlier` a failed reply stays undefined, which `accountView` takes as unknown, not as
  // 0.
  const answers: HlAnswers = {
    mode: mode.status === 'fulfilled' ? asText(mode.value) : earlier?.mode,
    spot: spot.status === 'fulfilled' ? spot.value : earlier?.spot,
    states: states.map((one, at) => (one.status === 'fulfilled' ? one.value : earlier?.states[at])),
  }
  const dexes = HL_DEXES.map((dex, at) => ({ dex, state: answers.states[at] }))
  // Judged by this call's results and not by `answers`: a gap that was filled from `earlier` still
  // counts as unread.
  const unread = HL_DEXES.filter((_, at) => states[at]?.status === 'rejected')
  return {
    ...accountView(answers.mode, answers.spot, dexes),
    answers,
    unread: [mode, spot].some(isRejected) ? ['money', ...unread] : unread,
  }
}

const isRejected = (one: PromiseSettledResult<unknown>): one is PromiseRejectedResult =>
  one.status === 'rejected'

/** The same for whoever looks once: an outage must not look like an account without positions. */
export async function fetchAccount(address: string, fetch?: Fetch): Promise<HlAccount> {
  const account = await readAccount(address, undefined, fetch)
  // The exchange that failed may be the one with the positions. Once a position was found, the
  // account is returned and `unread` tells what is missing.
  if (account.positions.length === 0 && account.unread.length > 0) throw unreadable()
  return account
}

export type HlOpenOrder = ReturnType<typeof openOrderOf>

/** Newest first. `isWhole` is false when an exchange didn't answer; throws when none does. */
export async function fetchOpenOrders(
  address: string,
  fetch?: Fetch,
): Promise<{ orders: HlOpenOrder[]; isWhole: boolean }> {
  const answers = await Promise.allSettled(
    askEachDex({ type: 'frontendOpenOrders', user: address.toLowerCase() }, fetch),
  )
  // A reply that isn't a list is dropped like a failed one, and so makes `isWhole` false too. An
  // empty list counts as an answer: [] from one exchange and a failure from the other give no
  // orders and `isWhole` false.
  const lists = answers
    .flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []))
    .filter(Array.isArray)
  // When every exchange replied, but none with a list, there is no rejection to pass on, hence the
  // second error.
  if (lists.length === 0) throw answers.find(isRejected)?.reason ?? unreadable()
  const orders = lists
    .flat()
    .map(openOrderOf)
    .toSorted((a, b) => b.timestamp - a.timestamp)
  return { orders, isWhole: lists.length === answers.length }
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

/** Nothing when they can't be read. */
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
  // A failed request became an empty record above, so it ends here together with a reply that has
  // no leverage.
  if (typeof value !== 'number') return undefined
  // The first entry is for buying and the second for selling; a missing one counts as 0, so as no
  // room.
  const [long, short] = asList(availableToTrade).map(asNumber)
  return {
    leverage: value,
    isolated: type === 'isolated',
    availableLong: long ?? 0,
    availableShort: short ?? 0,
  }
}
