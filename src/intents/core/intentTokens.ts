import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

import { INTENT_CHAINS, type IntentKind } from './intentChains.ts'

export interface IntentAsset {
  /** The 1Click asset id, such as "nep141:wrap.near". */
  readonly id: string
  readonly symbol: string
  readonly decimals: number
  readonly chainId: string
}

export interface IntentToken extends IntentAsset {
  /** The 1Click key of its chain. */
  readonly blockchain: string
  readonly chainName: string
  readonly kind: IntentKind
  /** null for the chain's own coin. */
  readonly contract: string | null
  readonly priceUsd: number | null
}

const NATIVE_SYMBOLS: Partial<Record<IntentKind, string>> = { near: 'NEAR', ton: 'TON' }
const LONGEST_SYMBOL = 24

/** Malformed entries are dropped one by one; of two with one id the first wins. */
export function parseIntentTokens(published: unknown): IntentToken[] {
  const byId = new Map<string, IntentToken>()
  for (const entry of asList(published)) {
    const token = parseToken(asRecord(entry))
    if (token && !byId.has(token.id)) byId.set(token.id, token)
  }
  return [...byId.values()]
}

function parseToken(entry: Record<string, unknown>): IntentToken | undefined {
  const id = asText(entry['assetId'])
  const blockchain = asText(entry['blockchain'])
  const chain = INTENT_CHAINS.get(blockchain)
  const symbol = cleanTokenText(entry['symbol'], LONGEST_SYMBOL)
  const decimals = asNumber(entry['decimals'])
  if (!id || !chain || !symbol || id.startsWith('1cs_v1:')) return undefined
  if (/deprecated/i.test(asText(entry['symbol']))) return undefined
  if (!isDecimals(decimals)) return undefined

  const { chainId, name: chainName, kind } = chain
  const listed = asText(entry['contractAddress'])
  // The network wraps and unwraps by itself, so wrapped NEAR stands for NEAR.
  const contract = listed === '' || (kind === 'near' && listed === 'wrap.near') ? null : listed
  const price = asNumber(entry['price']) ?? 0
  return {
    id,
    symbol: contract === null ? (NATIVE_SYMBOLS[kind] ?? symbol) : symbol,
    decimals,
    chainId,
    blockchain,
    chainName,
    kind,
    contract,
    priceUsd: price > 0 ? price : null,
  }
}

const CASELESS: ReadonlySet<IntentKind> = new Set(['evm', 'sui', 'aptos'])

/** `contract` is null for the chain's own coin. */
export function findIntentToken(
  catalogue: readonly IntentToken[],
  chainId: string,
  contract: string | null,
): IntentToken | null {
  const matches = (token: IntentToken) =>
    CASELESS.has(token.kind)
      ? token.contract?.toLowerCase() === contract?.toLowerCase()
      : token.contract === contract
  return catalogue.find((token) => token.chainId === chainId && matches(token)) ?? null
}
