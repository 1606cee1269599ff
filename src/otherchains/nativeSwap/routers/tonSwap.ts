import { networkNow } from '#chains/networkNow.ts'
import { getTonJettonBalance } from '#chains/ton/tonBalances.ts'
import { getTonTime } from '#chains/ton/tonClient.ts'
import { sendTonMessage } from '#chains/ton/tonSend.ts'
import type { CoinSendOptions } from '#chains/sending/coinSend.ts'
import { withDeal } from '#chains/withDeal.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { nativeRouters } from '#config/deployment/nativeSwaps.ts'
import { decodeBagOfCells, encodeBagOfCells } from '#core/chains/ton/bagOfCells.ts'
import type { Cell } from '#core/chains/ton/cell.ts'
import { isValidTonAddress } from '#core/chains/ton/tonAddress.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { jsonBody } from '#lib/http/fetchReply.ts'
import type { Outcome } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { type Deal, dealOf } from '#lib/terms.ts'
import {
  addressCell,
  addressIn,
  STON_FI_GAS,
  stonFiSwapBody,
} from '#otherchains/nativeSwap/core/stonFiMessage.ts'

import { askRouter, leastOut, type NativeOrder, type NativeSwapQuote } from './nativeOrder.ts'

const DEADLINE_SECS = 15 * 60
/** Twice as long as such a swap usually takes. */
const ARRIVAL_MS = 45_000
const LOOK_EVERY_MS = 3000
const SPARE_MS = 10_000
/** The wallet pays the transfer's fee itself and ignores errors. */
const SEND_MODE = 3

type TonPlan = Parameters<typeof sendTonMessage>[0]

export async function quoteTonSwap(order: NativeOrder): Promise<NativeSwapQuote | undefined> {
  const { router_list } = asRecord(await askRouter(order, `${nativeRouters.stonFi}/v1/routers`))
  const listed = asRecord(asList(router_list).find((one) => asRecord(one)['major_version'] === 2))
  const [router, proxyTon] = [asText(listed['address']), asText(listed['pton_master_address'])]
  if (!isValidTonAddress(router) || !proxyTon) return undefined
  const query = new URLSearchParams({
    offer_address: proxyTon,
    ask_address: order.out.id,
    units: String(order.swapRaw),
    slippage_tolerance: String(order.slippageBps / 10_000),
  })
  const { ask_units, min_ask_units } = asRecord(
    await askRouter(order, `${nativeRouters.stonFi}/v1/swap/simulate?${query}`, {
      type: 'application/json',
      body: '',
    }),
  )
  const [outAmountRaw, statedMinRaw] = [asUnits(ask_units), asUnits(min_ask_units)]
  if (!outAmountRaw || !statedMinRaw) return undefined
  // The message is ours, so it holds the review's slippage whatever minimum the router names.
  const reviewedMinRaw = leastOut(outAmountRaw, order.slippageBps)
  const minAskRaw = statedMinRaw > reviewedMinRaw ? statedMinRaw : reviewedMinRaw

  const askWallet = await jettonWallet(order, order.out.id, router)
  const offerWallet = await jettonWallet(order, proxyTon, router)
  const toAddress = offerWallet && addressIn(offerWallet)
  if (!askWallet || !addressIn(askWallet) || !toAddress) return undefined
  const deadlineSecs = (await networkNow(getTonTime(order.payer.fetch))) + DEADLINE_SECS
  const body = stonFiSwapBody({
    owner: order.from,
    offerNano: order.swapRaw,
    askWallet,
    minAskRaw,
    deadlineSecs,
  })
  const plan = { ...order, toAddress, amountRaw: order.swapRaw + STON_FI_GAS }
  const execute = async (options?: CoinSendOptions) => {
    const before = await getTonJettonBalance(order.from, order.out.id, order.payer.fetch).catch(
      () => undefined,
    )
    const outcome = await executeTonSwap(plan, body, options)
    if (before === undefined) return outcome
    return withDeal(outcome, () => arrival(order, { before, atLeast: minAskRaw }), ARRIVAL_MS + SPARE_MS)
  }
  return { outAmountRaw, feePct: 0, execute }
}

/**
 * The wallet's message is only the first of several. What they bring shows in the balance after some blocks, and one that
 * misses its minimum sends the TON back.
 */
async function arrival(
  { from, out, payer }: NativeOrder,
  { before, atLeast }: { before: bigint; atLeast: bigint },
): Promise<Deal> {
  const terms = { gives: [], gets: [{ token: out.id, to: from, atLeast }] }
  for (const end = Date.now() + ARRIVAL_MS; ; await pause(LOOK_EVERY_MS)) {
    const by = (await getTonJettonBalance(from, out.id, payer.fetch)) - before
    const deal = dealOf(terms, from, [{ holder: from, token: out.id, by }])
    if (!deal.breach || Date.now() >= end) return deal
  }
}

/** The address of `owner`'s wallet of a jetton, as the jetton's own contract computes it. */
async function jettonWallet(order: NativeOrder, jetton: string, owner: string): Promise<Cell | undefined> {
  const params = {
    address: jetton,
    method: 'get_wallet_address',
    stack: [['tvm.Slice', bocOf(addressCell(owner))]],
  }
  const post = jsonBody({ jsonrpc: '2.0', id: '1', method: 'runGetMethod', params })
  const { result } = asRecord(await askRouter(order, `${explorers.ton.api}/api/v2/jsonRPC`, post))
  const [, value] = asList(asList(asRecord(result)['stack'])[0])
  if (asRecord(result)['exit_code'] !== 0) return undefined
  return attempt(() => decodeBagOfCells(base64ToBytes(asText(asRecord(value)['bytes']))))
}

function executeTonSwap(plan: TonPlan, body: Cell, options?: CoinSendOptions): Promise<Outcome> {
  const { account, keyring } = plan.payer
  const call = { bodyBocB64: bocOf(body), bounce: true, sendMode: SEND_MODE }
  return sendTonMessage(
    plan,
    (message) => keyring.signTonMessage(account.id, { ...message, ...call }),
    options,
  )
}

const bocOf = (cell: Cell) => bytesToBase64(encodeBagOfCells(cell))
