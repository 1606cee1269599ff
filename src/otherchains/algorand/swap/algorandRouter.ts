// The outside service that quotes a route over Algorand's exchanges and hands back its transactions.

import { toBigInt } from '#chains/algorand/algodGet.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { routes } from '#config/deployment/routes.ts'
import type { AlgorandFields } from '#core/chains/algorand/algorandMsgpack.ts'
import { ALGORAND_MAINNET_GENESIS, decodeAlgorandTxn } from '#core/chains/algorand/algorandTransaction.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { parseExactJson, stringifyExactJson } from '#lib/encoding/exactJson.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import { fetchReply } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { algorandSwapT as t } from './texts.ts'

export interface RouterQuestion {
  readonly fromId: bigint
  readonly toId: bigint
  readonly amount: bigint
  readonly maxGroupSize: number
  readonly address: string
  readonly slippagePct: number
}

export interface RouterQuote {
  readonly outRaw: bigint
  readonly inputPriceAlgo: number | null
  readonly requiredAppOptIns: readonly bigint[]
  readonly usdIn: number | null
  readonly usdOut: number | null
  readonly priceImpactPct: number | null
  readonly venues: readonly string[]
  /** Goes back to the router unchanged. */
  readonly payload: unknown
}

/** A throw-away secret key, or a logic signature. */
export interface RouterSignature {
  readonly type: string
  readonly value: Uint8Array
}

export interface RouterTxn {
  readonly txn: AlgorandFields
  /** False where the wallet is to sign. */
  readonly signature: RouterSignature | false
}

export async function fetchRouterQuote(question: RouterQuestion, fetch?: Fetch): Promise<RouterQuote> {
  const query = new URLSearchParams({
    algodUri: `${chainNodes.algorand.nodes[0]}/`,
    algodToken: '',
    algodPort: '443',
    feeBps: '0',
    fromASAID: String(question.fromId),
    toASAID: String(question.toId),
    amount: String(question.amount),
    type: 'fixed-input',
    disabledProtocols: '',
    maxGroupSize: String(question.maxGroupSize),
    maxDepth: '4',
    address: question.address,
    slippage: String(question.slippagePct),
  })
  const answer = await ask(`/fetchQuote?${query.toString()}`, undefined, fetch)
  const steps = asList(answer['route']).flatMap((route) => asList(asRecord(route)['path']).map(asRecord))
  const venues = steps.map(({ name }) => cleanTokenText(asText(name).split(':')[0], 32))
  return {
    outRaw: toBigInt(answer['quote']),
    inputPriceAlgo: asNumber(asRecord(steps[0]?.['in'])['price_algo']),
    requiredAppOptIns: asList(answer['requiredAppOptIns']).map(toBigInt),
    usdIn: asNumber(answer['usdIn']),
    usdOut: asNumber(answer['usdOut']),
    priceImpactPct: asNumber(answer['userPriceImpact']),
    venues: [...new Set(venues.filter(Boolean))],
    payload: answer['txnPayload'],
  }
}

export async function fetchRouterTxns(
  {
    address,
    payload,
    slippagePct,
  }: Pick<RouterQuestion & RouterQuote, 'address' | 'payload' | 'slippagePct'>,
  fetch?: Fetch,
): Promise<RouterTxn[]> {
  const body = { address, txnPayloadJSON: payload, slippage: slippagePct }
  const txns = asList((await ask('/fetchExecuteSwapTxns', body, fetch))['txns']).map(routerTxn)
  // The wallet's fee would be all that the group pays.
  if (txns.length === 0) throw new UserError(t('noRoute'))
  return txns
}

function routerTxn(entry: unknown): RouterTxn {
  const { data, signature } = asRecord(entry)
  const { txn } = decodeAlgorandTxn(base64ToBytes(asText(data)))
  const genesis = txn.get('gh')
  if (!(genesis instanceof Uint8Array) || bytesToBase64(genesis) !== ALGORAND_MAINNET_GENESIS)
    throw new UserError(t('notMainnet'))
  if (!signature) return { txn, signature: false }
  const { type, value } = asRecord(signature)
  // Bytes come as a list, or as an object by index.
  const bytes = Array.isArray(value) ? value : Object.values(asRecord(value))
  return { txn, signature: { type: asText(type), value: Uint8Array.from(bytes, Number) } }
}

async function ask(path: string, body: object | undefined, fetch: Fetch = serviceFetch.route) {
  const { api, key } = routes.algorand
  if (!key) throw new UserError(t('noRecipient'))
  const headers = { 'X-API-Key': key }
  // Not `fetchJson`: the payload goes back with its 64-bit integers exact.
  const { ok, status, text, json } = await fetchReply(api + path, {
    fetch: (url, init) => fetch(url, { headers, ...init }),
    ...(body && { post: { type: 'application/json', body: stringifyExactJson(body), headers } }),
  })
  if (ok) return asRecord(parseExactJson(text))
  if (status === 429) throw new UserError(t('busy'))
  const reason = (asText(asRecord(json)['message']) || text).slice(0, 200)
  throw new ServiceRefusal('Haystack', reason || `Router ${status}`)
}
