import type { ChainDescriptor } from '#core/chains/chains.ts'
import { readPairPrices } from '#chains/evm/readPairPrices.ts'
import { market } from '#config/deployment/market.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { cleanSymbol } from '#portfolio/core/cleanSymbol.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { priceKey } from '#portfolio/core/stablecoins.ts'
import { inBatches } from '#portfolio/market/inBatches.ts'
import { LAUNCHPAD_PRICES } from '#portfolio/launchpads/launchpadPrices.ts'
import { getTokenChanges } from '#portfolio/market/tokenChanges.ts'
import { getTokenMeta } from '#portfolio/market/tokenMeta.ts'
import { jupiterStockPrices } from '#portfolio/stocks/jupiterStockPrices.ts'
import { kuruPrices } from '#portfolio/stocks/kuruPrices.ts'
import { loadAllStockTokens } from '#portfolio/stocks/loadAllStockTokens.ts'

import { priceOf, type TokenFacts } from './rowsOf.ts'
import type { Sources } from './sources.ts'
import { keyOf } from './tokenLists.ts'

// How long each service may hold up a network.
const PRICES_MS = 9000
const NAMES_MS = 6000
const LAUNCHPADS_MS = 6000
const CHANGES_MS = 6000

/** So many of one network's tokens without a market are looked up in one load. */
const MOST_UNLISTED = 12
/** In whole MON, the half of a pool of about $500. The price of a smaller one is easily moved. */
const LEAST_POOL_MON = 6000

/** As far as markets answer in time. Each token is asked about once. */
export async function askMarkets(
  chain: ChainDescriptor,
  tokens: readonly PortfolioToken[],
  facts: TokenFacts,
  sources: Sources,
): Promise<void> {
  const wanted = tokens.filter((token) => !facts.asked.has(keyOf(token)))
  for (const token of wanted) facts.asked.add(keyOf(token))
  const others = wanted.filter(({ address }) => address !== 'native')
  const nameless = others.filter(({ symbol }) => symbol.includes('…'))
  const changes = askChanges(chain.id, others, facts, sources)
  const pools = askPools(chain, others, facts, sources)
  const stocks = askScaledStocks(chain.id, others, facts, sources)
  await Promise.all([
    askPrices(chain.id, wanted, facts, sources),
    askNames(chain.id, nameless, facts, sources),
  ])
  const unlisted = others.filter(
    (token) => priceOf(token, facts) === undefined && !facts.symbols.has(keyOf(token)),
  )
  await Promise.all([
    changes,
    pools,
    stocks,
    askLaunchpads(chain.id, unlisted, facts, sources),
    askBooks(chain.id, unlisted, facts, sources),
  ])
}

/** That no market lists a token is no answer while the place that tells its price is silent. Says whether it was one. */
const reopen = (token: PortfolioToken, { quotes, answered }: TokenFacts): boolean =>
  !quotes.has(priceKey(token)) && answered.delete(priceKey(token))

async function askPrices(
  chainId: string,
  tokens: readonly PortfolioToken[],
  facts: TokenFacts,
  { prices }: Sources,
): Promise<void> {
  const places = new Set(tokens.map(({ address, priceAddress }) => priceAddress ?? address))
  places.delete('native')
  await inPortions([...places], PRICES_MS, async (portion) => {
    const quotes = await prices.getQuotes(chainId, portion)
    for (const [address, quote] of quotes) facts.quotes.set(address, quote)
    for (const place of portion.map((one) => one.toLowerCase())) {
      const quote = quotes.get(place)
      const isHalf = quote?.isBacked === 'yes' && quote.poolUsd === null
      if (quote?.isBacked !== 'unknown' && !isHalf) facts.answered.add(place)
    }
  })
}

async function askNames(
  chainId: string,
  tokens: readonly PortfolioToken[],
  facts: TokenFacts,
  { market }: Sources,
): Promise<void> {
  await inPortions(addressesOf(tokens), NAMES_MS, async (portion) => {
    const names = await getTokenMeta(chainId, portion, market)
    // An answer may speak of others too, and whoever renames a dollar makes people send the wrong coin.
    for (const address of portion) {
      const symbol = cleanSymbol(names.get(address.toLowerCase())?.symbol ?? '')
      if (symbol) facts.symbols.set(address.toLowerCase(), symbol)
    }
  })
}

async function askChanges(
  chainId: string,
  tokens: readonly PortfolioToken[],
  facts: TokenFacts,
  { market }: Sources,
): Promise<void> {
  await inPortions(addressesOf(tokens), CHANGES_MS, async (portion) => {
    for (const [address, change] of await getTokenChanges(chainId, portion, market))
      facts.changes.set(address, change)
  })
}

/** Somebody with hundreds of tokens keeps what came before the time ran out. */
async function inPortions(
  addresses: readonly string[],
  limitMs: number,
  ask: (portion: readonly string[]) => Promise<void>,
): Promise<void> {
  await withTimeout(inBatches(addresses, ask), limitMs)
}

async function askPools(
  chain: ChainDescriptor,
  tokens: readonly PortfolioToken[],
  facts: TokenFacts,
  { node }: Sources,
): Promise<void> {
  const { factory, quote } = market.monadPools
  if (chain.id !== 'monad' || !factory) return
  const query = { factory, quote, quoteDecimals: 18, minQuoteReserve: LEAST_POOL_MON }
  const found = await withTimeout(
    readPairPrices(chain, tokens.slice(0, MOST_UNLISTED), query, node),
    PRICES_MS,
  )
  for (const [address, pool] of found ?? []) facts.monPrices.set(address, pool)
}

async function askLaunchpads(
  chainId: string,
  tokens: readonly PortfolioToken[],
  facts: TokenFacts,
  { market }: Sources,
): Promise<void> {
  const asked = LAUNCHPAD_PRICES.filter((launchpad) => launchpad.chainId === chainId).flatMap(
    ({ mostTokens, find }) =>
      tokens.slice(0, Math.min(mostTokens, MOST_UNLISTED)).map(async (token) => {
        const wasAnswered = reopen(token, facts)
        const launched = await find(token.address, market)
        if (wasAnswered) facts.answered.add(priceKey(token))
        if (launched?.price && launched.price > 0) facts.launchPrices.set(keyOf(token), launched.price)
        const symbol = cleanSymbol(launched?.symbol ?? '')
        if (symbol) facts.symbols.set(keyOf(token), symbol)
      }),
  )
  if (asked.length > 0) await withTimeout(Promise.allSettled(asked), LAUNCHPADS_MS)
}

/** On Solana a token of a stock stands for a changing number of shares, and other markets may tell a share's price. */
async function askScaledStocks(
  chainId: string,
  tokens: readonly PortfolioToken[],
  { lists, stockPrices }: TokenFacts,
  { market }: Sources,
): Promise<void> {
  const unlisted = tokens.filter((token) => !lists.curated.has(keyOf(token)))
  if (chainId !== 'solana' || unlisted.length === 0) return
  const ask = async () => {
    const stocks = new Set((await loadAllStockTokens()).map(({ address }) => address))
    const held = addressesOf(unlisted).filter((address) => stocks.has(address))
    return jupiterStockPrices(held, market)
  }
  const prices = await withTimeout(ask(), PRICES_MS)
  for (const [address, { perUnit }] of prices ?? []) stockPrices.set(address.toLowerCase(), perUnit)
}

/** Stocks on Monad trade on Kuru's order books, which no other market may list. */
async function askBooks(
  chainId: string,
  tokens: readonly PortfolioToken[],
  facts: TokenFacts,
  { node }: Sources,
): Promise<void> {
  if (chainId !== 'monad') return
  const stocks = tokens.filter((token) => facts.lists.stocks.has(keyOf(token)))
  for (const token of stocks) reopen(token, facts)
  const prices = await withTimeout(kuruPrices(addressesOf(stocks), node), PRICES_MS)
  for (const [address, price] of prices ?? []) if (price) facts.stockPrices.set(address.toLowerCase(), price)
}

const addressesOf = (tokens: readonly PortfolioToken[]) => tokens.map(({ address }) => address)
