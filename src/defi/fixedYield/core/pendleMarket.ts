import { zeroAddress } from 'viem'

import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

/** What Pendle calls MON. */
export const NATIVE_TOKEN_ADDRESS: Hex = zeroAddress

export interface PendleToken {
  readonly symbol: string
  /** In lower case. */
  readonly address: Hex
  readonly decimals: number
}

export const MON: PendleToken = { symbol: 'MON', address: NATIVE_TOKEN_ADDRESS, decimals: 18 }

export const PENDLE_PAY_TOKENS: readonly PendleToken[] = [
  MON,
  ...tokensForChain('monad')
    .filter(({ symbol }) => symbol === 'USDC' || symbol === 'AUSD')
    .map(({ symbol, address, decimals }) => ({ symbol, address: address.toLowerCase() as Hex, decimals })),
]

/** Splits an asset into a principal token, worth one of it at expiry, and a yield token, which collects until then. */
export interface PendleMarket {
  readonly address: Hex
  readonly name: string
  readonly expiryMs: number
  readonly pt: PendleToken & { readonly priceUsd: number | null }
  readonly yt: PendleToken & { readonly priceUsd: number | null }
  /** Where the API names none, a sale pays MON. */
  readonly underlying: PendleToken | undefined
  /** A fraction. */
  readonly impliedApy: number
  readonly liquidityUsd: number
}

/** Nothing for a market that has expired or lacks a token. */
export function parsePendleMarket(entry: unknown, nowMs: number): PendleMarket | undefined {
  const fields = asRecord(entry)
  const part = (key: string) => asRecord(fields[key])
  const asset = part('underlyingAsset')
  const fromSymbol = (asText(part('pt')['symbol']) || 'PT')
    .replace(/^PT-/, '')
    .replace(/-\d+[a-z]+\d{4}$/i, '')
  const name = cleanTokenText(asText(asset['symbol']) || asText(fields['name']) || fromSymbol, 24)
  const priced = (kind: 'PT' | 'YT', token: Record<string, unknown>) => {
    const found = tokenOf(`${kind}-${name}`, token['address'], token['decimals'])
    return found && { ...found, priceUsd: asNumber(asRecord(token['price'])['usd']) }
  }
  const [address, pt, yt] = [addressOf(fields['address']), priced('PT', part('pt')), priced('YT', part('yt'))]
  const expiryMs = Date.parse(asText(fields['expiry']))
  if (!(expiryMs > nowMs) || !address || !pt || !yt || !addressOf(part('sy')['address'])) return undefined

  const impliedApy = asNumber(fields['impliedApy'] ?? part('details')['impliedApy']) ?? 0
  return {
    address,
    name,
    expiryMs,
    pt,
    yt,
    underlying: tokenOf(name, asset['address'], asset['decimals'] ?? pt.decimals),
    impliedApy: impliedApy > -1 ? impliedApy : 0,
    liquidityUsd:
      asNumber(fields['liquidity']) ??
      asNumber(part('liquidity')['usd'] ?? part('details')['liquidity']) ??
      0,
  }
}

/** Also of an id such as "143-0xabc…". */
function addressOf(id: unknown): Hex | undefined {
  const address = asText(id)
    .replace(/^[^-]*-/, '')
    .toLowerCase()
  return isHex(address, 20) ? address : undefined
}

/** A token that the wallet knows keeps its own symbol and decimals, whatever the API calls it. */
function tokenOf(symbol: string, id: unknown, decimals: unknown): PendleToken | undefined {
  const address = addressOf(id)
  if (address === NATIVE_TOKEN_ADDRESS) return MON
  const known = tokensForChain('monad').find((token) => token.address.toLowerCase() === address)
  if (address && known) return { symbol: known.symbol, address, decimals: known.decimals }
  return address && isDecimals(decimals) ? { symbol, address, decimals } : undefined
}

export const daysLeft = ({ expiryMs }: PendleMarket, nowMs: number): number =>
  Math.max(0, expiryMs - nowMs) / 86_400_000

export function payTokensOf({ underlying }: PendleMarket): readonly PendleToken[] {
  const isListed = PENDLE_PAY_TOKENS.some(({ address }) => address === underlying?.address)
  return underlying && !isListed ? [underlying, ...PENDLE_PAY_TOKENS] : PENDLE_PAY_TOKENS
}

/** What holding PT to its expiry earns, in percent, for an amount of the underlying. */
export function lockedYield(paid: number, received: number, days: number) {
  if (paid <= 0 || received <= 0 || days <= 0) return undefined
  return { total: (received / paid - 1) * 100, apy: ((received / paid) ** (365 / days) - 1) * 100 }
}
