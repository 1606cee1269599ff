import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { near } from '#config/deployment/near.ts'
import { isBuiltInNearToken, type NearToken } from '#core/chains/near/nearTokens.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { getIndexedNearTokens } from './fastNear.ts'
import type { NearTokenBalance } from './nearTokenReads.ts'
import { nearViewCall } from './nearViewCall.ts'

export interface NearIntentsCatalogEntry extends NearToken {
  readonly priceUsd: number | undefined
}

export interface NearTokenHolding extends NearTokenBalance, NearIntentsCatalogEntry {}

const NEP141 = 'nep141:'
const MOST_INTENTS_TOKENS = 100

/** Empty when the list can't be read. */
export async function getNearIntentsCatalog(
  fetch: Fetch = serviceFetch.backend,
): Promise<NearIntentsCatalogEntry[]> {
  const rows = await fetchJson(`${GATEWAY_BASE}/intents/v0/tokens`, { fetch }).catch(() => [])
  const catalog = new Map<string, NearIntentsCatalogEntry>()
  for (const { blockchain, contractAddress, symbol, decimals, price } of asList(rows).map(asRecord)) {
    const contractId = asText(contractAddress)
    if (blockchain !== 'near' || !contractId || catalog.has(contractId)) continue
    if (typeof symbol !== 'string' || !isDecimals(decimals)) continue
    const usd = asNumber(price) ?? 0
    const priceUsd = usd > 0 ? usd : undefined
    catalog.set(contractId, { contractId, symbol: cleanTokenText(symbol, 16) || '?', decimals, priceUsd })
  }
  return [...catalog.values()]
}

/** The catalog's tokens that the account holds, beside the built-in ones. Throws when a source can't be read. */
export async function discoverNearTokensStrict(
  accountId: string,
  fetch?: Fetch,
): Promise<NearTokenHolding[]> {
  const [held, catalog] = await Promise.all([
    getIndexedNearTokens(accountId, fetch),
    getNearIntentsCatalog(fetch),
  ])
  if (catalog.length === 0) throw new Error('NEAR Intents catalog unavailable')
  const listed = new Map(catalog.map((entry) => [entry.contractId, entry]))
  return [...held].flatMap(([contractId, raw]) => {
    const entry = listed.get(contractId)
    if (!entry || raw === 0n || isBuiltInNearToken(contractId)) return []
    return { ...entry, name: entry.symbol, raw, amount: displayNumber(raw, entry.decimals) }
  })
}

/** By token contract. */
export async function getIntentsNep141Holdings(
  accountId: string,
  fetch?: Fetch,
): Promise<{ tokenId: string; raw: bigint }[]> {
  const view = async (method: string, args?: object) =>
    asList(await nearViewCall(near.intentsContract, method, { account_id: accountId, ...args }, fetch))
  const ids = (await view('mt_tokens_for_owner'))
    .map((token) => asText(asRecord(token)['token_id']))
    .filter((id) => id.startsWith(NEP141))
    .slice(0, MOST_INTENTS_TOKENS)
  if (ids.length === 0) return []
  const balances = await view('mt_batch_balance_of', { token_ids: ids })
  return ids
    .map((id, at) => ({ tokenId: id.slice(NEP141.length), raw: asUnits(balances[at]) ?? 0n }))
    .filter(({ raw }) => raw > 0n)
}
