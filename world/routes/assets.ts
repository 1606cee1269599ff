import { formatUnits, parseUnits } from 'viem'

import { TOKENS } from '#world/evm/tokens.ts'
import type { Market } from '#world/market/table.ts'
import { NETWORKS } from '#world/networks.ts'
import { WRAPPED_SOL } from '#world/solana/addresses.ts'
import { MINTS } from '#world/solana/mints.ts'

export interface Asset {
  network: string
  /** Nothing for the network's coin. */
  address?: string
  symbol: string
  decimals: number
}

/** What providers call a network's coin, in lower case. */
const COIN_NAMES: ReadonlySet<string> = new Set([
  '',
  `0x${'0'.repeat(40)}`,
  `0x${'e'.repeat(40)}`,
  '1'.repeat(32),
  `so${'1'.repeat(41)}`,
  WRAPPED_SOL.toLowerCase(),
])

/** What Relay, deBridge, LI.FI and 0x call Solana. */
const SOLANA_NAMES: ReadonlySet<string> = new Set(['792703809', '7565164', 'SOL', 'solana'])

/** The asset that a provider's chain id and token name mean. Nothing for an unknown token or one still on its curve. */
export function assetOf(chain: string | number | null, token: string | null): Asset | undefined {
  const name = String(token).toLowerCase()
  const evm = NETWORKS.find(({ chainId }) => String(chainId) === String(chain))
  if (!evm && !SOLANA_NAMES.has(String(chain))) return undefined
  const network = evm?.id ?? 'solana'
  if (COIN_NAMES.has(name)) return { network, symbol: evm?.symbol ?? 'SOL', decimals: evm ? 18 : 9 }
  const found = (evm ? TOKENS[network] : MINTS)?.find(({ address }) => address.toLowerCase() === name)
  if (!found || found.onCurve) return undefined
  return { network, address: found.address, symbol: found.symbol, decimals: found.decimals }
}

export function usdOf(market: Market, { symbol, decimals }: Asset, amount: bigint): number {
  return Number(formatUnits(amount, decimals)) * (market.usd(symbol) ?? 0)
}

/** What these dollars buy at the market's price; 0 of an asset without one. */
export function amountFor(market: Market, { symbol, decimals }: Asset, usd: number): bigint {
  const whole = usd / (market.usd(symbol) ?? Infinity)
  return whole < 1e21 ? parseUnits(whole.toFixed(Math.min(decimals, 12)), decimals) : 0n
}

export const shareOf = (amount: bigint, bps: number): bigint => (amount * BigInt(bps)) / 10_000n
export const lessShare = (amount: bigint, bps: number): bigint => amount - shareOf(amount, bps)
