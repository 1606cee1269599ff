import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { launchpadPrices } from '#portfolio/launchpads/launchpadPrices.ts'
import {
  DexScreenerPrices,
  GeckoTerminalPrices,
  LayeredPrices,
  MajorPrices,
  type PriceSource,
} from '#portfolio/market/prices.ts'
import { jupiterStockPrices } from '#portfolio/stocks/jupiterStockPrices.ts'
import { kuruPrices } from '#portfolio/stocks/kuruPrices.ts'
import { loadAllStockTokens } from '#portfolio/stocks/loadAllStockTokens.ts'

/** On Solana a stock's token stands for a changing number of shares, and other markets may tell a share's price. */
const solanaStocks: PriceSource = {
  getPrices: async (chainId, addresses) => {
    if (chainId !== 'solana') return new Map()
    const stocks = new Set((await loadAllStockTokens()).map(({ address }) => address))
    const asked = addresses.filter((address) => stocks.has(address))
    const prices = await jupiterStockPrices(asked, serviceFetch.market)
    return new Map(Array.from(prices, ([mint, { perUnit }]) => [mint.toLowerCase(), perUnit]))
  },
}

/** Stocks on Monad trade on Kuru's order books, which no other market may list. */
const kuruBooks: PriceSource = {
  getPrices: async (chainId, addresses) => {
    const prices = chainId === 'monad' ? await kuruPrices(addresses, serviceFetch.node) : undefined
    return new Map(
      Array.from(prices ?? []).flatMap(([address, price]) => (price ? [[address.toLowerCase(), price]] : [])),
    )
  },
}

/** It has no memory, so each of its prices was read for who asks. */
export const pricesNow = (silentMs?: number): PriceSource =>
  new LayeredPrices(
    [solanaStocks, new DexScreenerPrices(), new MajorPrices(), kuruBooks, launchpadPrices],
    silentMs,
  )

/** For what no single market may decide, and for coins that no other knows or tells. Launchpads and books name their own coins, which nobody else can do for them. */
export const otherPricesNow = (): PriceSource =>
  new LayeredPrices([solanaStocks, new GeckoTerminalPrices(), kuruBooks, launchpadPrices])
