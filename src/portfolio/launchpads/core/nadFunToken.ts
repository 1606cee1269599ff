import { launchpads } from '#config/deployment/launchpads.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import { httpsLink, tokenName, tokenSymbol } from '#portfolio/core/strangerText.ts'
import { times } from '#portfolio/core/times.ts'

/** Every nad.fun token has them, and MON. */
export const NADFUN_DECIMALS = 18

/** Amounts are whole units; null is what the API doesn't say. */
export interface NadFunToken {
  address: Hex
  name: string
  symbol: string
  imageUrl: string | null
  description: string | null
  version: 'V1' | 'V2'
  /** It has left the curve and trades in a pool. */
  graduated: boolean
  marketType: string
  /** The coin that the curve is priced in. */
  quoteSymbol: string
  quoteAddress: string | null
  priceUsd: number | null
  /** In MON. */
  priceNative: number | null
  /** Dollars for one MON. */
  monUsd: number | null
  reserveNative: number | null
  totalSupply: number | null
  volumeNative: number | null
  holderCount: number
  createdAtMs: number | null
  creator: string | null
  twitter: string | null
  telegram: string | null
  website: string | null
  nsfw: boolean
  curveFeeBps: number | null
}

export interface NadFunCurve {
  version: 'V1' | 'V2'
  graduated: boolean
  /** 0 to 100. */
  progressPct: number
  /** Whole tokens still on the curve. */
  availableTokens: number
  monToGraduate: number | null
  quoteToken: Hex
}

export function parseNadFunToken(item: unknown): NadFunToken | null {
  const info = asRecord(asRecord(item)['token_info'])
  const market = asRecord(asRecord(item)['market_info'])
  const [address, symbol] = [asText(info['token_id']), tokenSymbol(info['symbol'])]
  if (!isHexAddress(address) || !symbol) return null
  const marketType = asText(market['market_type'])
  const quote = asRecord(market['quote_info'])
  return {
    address,
    symbol,
    name: tokenName(info['name']) || symbol,
    imageUrl: httpsLink(info['image_uri']),
    description: cleanTokenText(info['description'], 500) || null,
    version: info['version'] === 'V2' || marketType.startsWith('V2') ? 'V2' : 'V1',
    graduated: info['is_graduated'] === true || marketType.endsWith('DEX'),
    marketType,
    quoteSymbol: tokenSymbol(quote['symbol']) || 'MON',
    quoteAddress: asText(quote['quote_id']) || null,
    priceUsd: asNumber(market['price_usd']),
    priceNative: asNumber(market['price_native']),
    monUsd: asNumber(market['native_price']),
    reserveNative: wholeUnits(market['reserve_native'] ?? market['reserve_quote']),
    totalSupply: wholeUnits(market['total_supply']),
    volumeNative: wholeUnits(market['volume']),
    holderCount: asNumber(market['holder_count']) ?? 0,
    createdAtMs: times(asNumber(info['created_at']), 1000),
    creator: asText(asRecord(info['creator'])['account_id']) || null,
    twitter: httpsLink(info['twitter']),
    telegram: httpsLink(info['telegram']),
    website: httpsLink(info['website']),
    nsfw: info['is_nsfw'] === true,
    curveFeeBps: asNumber(asRecord(market['fee_info'])['curve_protocol_fee_rate']),
  }
}

/** A raw amount of the API, for display. Null when it is absent or no number. */
export function wholeUnits(raw: unknown): number | null {
  const number = asNumber(raw)
  return number === null ? null : number / 10 ** NADFUN_DECIMALS
}

export const nadFunPrice = ({ priceUsd, priceNative, monUsd }: NadFunToken): number | null =>
  priceUsd ?? times(priceNative, monUsd)

/** The MON in the curve or pool, in dollars: all that sellers can be paid. */
export function nadFunLiquidityUsd({ reserveNative, monUsd }: NadFunToken): number | null {
  const usd = times(reserveNative, monUsd)
  return usd === null ? null : Math.max(0, usd)
}

export const nadFunMarketCapUsd = (token: NadFunToken): number | null =>
  times(nadFunPrice(token), token.totalSupply)

/** A key of `LAUNCHPADS`. */
export const nadFunVenueId = ({ graduated }: Pick<NadFunToken, 'graduated'>) =>
  graduated ? 'nad-fun' : 'nad.fun'

export const nadFunStage = ({ graduated }: Pick<NadFunToken, 'graduated'>) =>
  graduated ? 'graduated nad.fun token' : 'pre-graduation nad.fun token'

/** Decided by the quote token's address where there is one: anybody can call a token MON. */
export function nadFunIsMonQuoted({ quoteAddress, quoteSymbol }: NadFunToken): boolean {
  if (quoteAddress === null) return quoteSymbol === 'MON' || quoteSymbol === 'WMON'
  return quoteAddress.toLowerCase() === launchpads.nadFunContracts.WMON.toLowerCase()
}
