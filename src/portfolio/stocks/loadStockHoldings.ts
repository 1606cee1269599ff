import { activeChain } from '#chains/activeChain.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { readEvmBalances } from '#portfolio/balances/readEvmBalances.ts'
import { readSolanaBalances } from '#portfolio/balances/readSolanaBalances.ts'
import { defaultPrices, type PriceSource } from '#portfolio/market/prices.ts'

import type { StockChainId, StockToken } from './core/stockTokens.ts'
import { jupiterStockPrices, type StockPrice } from './jupiterStockPrices.ts'
import { kuruPrices } from './kuruPrices.ts'
import { loadAllStockTokens } from './loadAllStockTokens.ts'

export interface StockHolding {
  token: StockToken
  /** The balance in base units, for "sell all". */
  raw: bigint
  /** Whole tokens. */
  ui: number
  /** The shares that they stand for. */
  shares: number
  /** For one share. */
  priceUsd: number | null
  usd: number | null
  /** The network didn't answer: this is what was held at the last read. */
  stale?: true
}

export interface StockOwner {
  solanaAddress?: string | undefined
  evmAddress?: string | undefined
}

interface Sources {
  node: Fetch
  market: Fetch
  prices: PriceSource
}

const STOCK_CHAINS: readonly StockChainId[] = ['solana', 'monad', 'robinhood']

let prices: PriceSource | undefined

/**
 * The most valuable first. What can't be read now stays as `previous` had it, marked stale. Rejects when nothing is known and
 * a network is silent: it may hold some.
 */
export async function loadStockHoldings(
  owner: StockOwner,
  previous: readonly StockHolding[] | undefined,
  sources: Sources = { ...serviceFetch, prices: (prices ??= defaultPrices()) },
): Promise<StockHolding[]> {
  const all = await loadAllStockTokens()
  let isSilent = false
  const byChain = STOCK_CHAINS.map(async (chainId) => {
    const address = chainId === 'solana' ? owner.solanaAddress : owner.evmAddress
    if (!address) return []
    const stocks = all.filter((stock) => stock.chainId === chainId)
    const { held, unread } = await readBalances(chainId, address, stocks, sources.node)
    isSilent ||= unread.size === stocks.length
    const stale = (previous ?? [])
      .filter(({ token }) => token.chainId === chainId && unread.has(token.address))
      .map((holding): StockHolding => ({ ...holding, stale: true }))
    return [...(await valued(chainId, held, sources)), ...stale]
  })
  const holdings = (await Promise.all(byChain)).flat()
  if (!previous && holdings.length === 0 && isSilent) throw new Error('A network with stocks doesn’t answer')
  return holdings.toSorted((one, other) => (other.usd ?? 0) - (one.usd ?? 0))
}

type Balance = Pick<StockHolding, 'token' | 'raw' | 'ui'>

async function readBalances(
  chainId: StockChainId,
  owner: string,
  stocks: readonly StockToken[],
  fetch: Fetch,
): Promise<{ held: Balance[]; unread: Set<string> }> {
  const read = chainId === 'solana' ? readSolanaBalances : readEvmBalances
  const readings = await read(activeChain(chainId), owner, stocks, fetch).catch(() =>
    stocks.map((token) => ({ token, raw: null, ui: null })),
  )
  const held = readings.flatMap(({ token: { address }, raw, ui }) => {
    const token = stocks.find((stock) => stock.address === address)
    return token && raw ? { token, raw, ui } : []
  })
  return { held, unread: new Set(readings.flatMap(({ token, raw }) => (raw === null ? token.address : []))) }
}

async function valued(
  chainId: StockChainId,
  held: readonly Balance[],
  sources: Sources,
): Promise<StockHolding[]> {
  const addresses = held.map(({ token }) => token.address)
  const scaled =
    chainId === 'solana' ? await jupiterStockPrices(addresses, sources.market) : new Map<string, StockPrice>()
  const plain = await sources.prices.getPrices(
    chainId,
    addresses.filter((address) => !scaled.has(address)),
  )
  const onBook =
    chainId === 'monad'
      ? await kuruPrices(
          addresses.filter((address) => !plain.get(address.toLowerCase())),
          sources.node,
        )
      : undefined
  return held.map((balance) => {
    const { token, ui } = balance
    const price = scaled.get(token.address)
    if (price)
      return { ...balance, shares: ui * price.multiplier, priceUsd: price.perShare, usd: ui * price.perUnit }
    const priceUsd = onBook?.get(token.address) ?? plain.get(token.address.toLowerCase()) ?? null
    return { ...balance, shares: ui, priceUsd, usd: priceUsd === null ? null : ui * priceUsd }
  })
}
