import type { ChainDescriptor } from '#chains/core/chains.ts'
import { readPairPrices } from '#chains/evm/readPairPrices.ts'
import { deployment } from '#config/deployment.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { applyStablecoinFallback } from '#portfolio/core/stablecoins.ts'
import { LAUNCHPADS } from '#portfolio/market/launchpads.ts'
import { getTokenChanges } from '#portfolio/market/tokenChanges.ts'
import { getTokenMeta } from '#portfolio/market/tokenMeta.ts'

import { isMajor, type TokenFacts } from './rowsOf.ts'
import type { Sources } from './sources.ts'
import type { TokenLists } from './tokenLists.ts'

// How long each service may hold up a network.
const PRICES_MS = 9000
const NAMES_MS = 6000
const LAUNCHPADS_MS = 6000
const CHANGES_MS = 6000

const MOST_CANDIDATES = 12
/** In whole MON. The price of a smaller pool is easily moved. */
const LEAST_POOL_MON = 500

/** Fills in the prices of tokens that weren't asked about yet, as far as markets answer in time. */
export async function askPrices(
  { id }: ChainDescriptor,
  tokens: readonly PortfolioToken[],
  { prices: known, asked }: TokenFacts,
  { prices }: Sources,
): Promise<void> {
  const places = new Set(tokens.map(({ address, priceAddress }) => priceAddress ?? address))
  const wanted = [...places].filter((place) => place !== 'native' && !asked.has(place.toLowerCase()))
  if (wanted.length === 0) return
  for (const place of wanted) asked.add(place.toLowerCase())
  const found = await withTimeout(prices.getPrices(id, wanted), PRICES_MS, new Map<string, number>())
  for (const [address, price] of found) known.set(address, price)
}

/** What else is to be known of the held tokens once their prices are: names, changes, and places that no market lists. */
export async function askTheRest(
  chain: ChainDescriptor,
  held: readonly PortfolioToken[],
  facts: TokenFacts,
  lists: TokenLists,
  { market }: Sources,
): Promise<void> {
  applyStablecoinFallback(facts.prices, tokensForChain(chain.id))
  const tokens = held.filter(({ address }) => address !== 'native')
  const pools = askPools(chain, tokens)
  const changes = withTimeout(
    getTokenChanges(chain.id, addressesOf(tokens.filter((token) => !isMajor(token, lists))), market),
    CHANGES_MS,
    new Map<string, number>(),
  )
  const nameless = tokens.filter(({ symbol }) => symbol.includes('…'))
  const names = await withTimeout(getTokenMeta(chain.id, addressesOf(nameless), market), NAMES_MS, new Map())
  for (const [address, { symbol }] of names) facts.symbols.set(address, symbol)

  const unlisted = tokens.filter(({ address }) => {
    const key = address.toLowerCase()
    return !facts.prices.has(key) && !names.has(key)
  })
  await askLaunchpads(chain.id, addressesOf(unlisted.slice(0, MOST_CANDIDATES)), facts, market)
  const monUsd = facts.majors.get('MON')?.price ?? facts.prices.get(WMON)
  if (monUsd) {
    for (const [address, price] of await pools)
      if (!facts.prices.has(address) && !facts.launchPrices.has(address))
        facts.launchPrices.set(address, price * monUsd)
  }
  for (const [address, change] of await changes) facts.changes.set(address, change)
}

const WMON = deployment.market.monadPools.quote.toLowerCase()

async function askPools(
  chain: ChainDescriptor,
  tokens: readonly PortfolioToken[],
): Promise<Map<string, number>> {
  const { factory, quote } = deployment.market.monadPools
  const none = new Map<string, number>()
  if (chain.id !== 'monad' || !factory) return none
  const query = { factory, quote, quoteDecimals: 18, minQuoteReserve: LEAST_POOL_MON }
  return withTimeout(readPairPrices(chain, tokens.slice(0, MOST_CANDIDATES), query), PRICES_MS, none)
}

async function askLaunchpads(
  chainId: string,
  addresses: readonly string[],
  facts: TokenFacts,
  fetch: Sources['market'],
): Promise<void> {
  const asked = LAUNCHPADS.filter((launchpad) => launchpad.chainId === chainId).flatMap(
    ({ mostTokens, find }) =>
      addresses.slice(0, mostTokens).map(async (address) => {
        const token = await find(address, fetch)
        if (token?.price) facts.launchPrices.set(address.toLowerCase(), token.price)
        if (token?.symbol) facts.symbols.set(address.toLowerCase(), token.symbol)
      }),
  )
  if (asked.length > 0) await withTimeout(Promise.allSettled(asked), LAUNCHPADS_MS)
}

const addressesOf = (tokens: readonly PortfolioToken[]) => [...new Set(tokens.map(({ address }) => address))]
