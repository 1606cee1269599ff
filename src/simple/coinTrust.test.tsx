import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'

import { CHAINS, chainById } from '#core/chains/chains.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { groupPortfolio } from '#portfolio/core/groupPortfolio.ts'
import { IMITATED } from '#portfolio/core/genuineTokens.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { noFacts, rowsOf } from '#portfolio/load/rowsOf.ts'
import { tokenLists } from '#portfolio/load/tokenLists.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { riskFlags } from '#portfolio/pools/core/riskFlags.ts'
import type { TokenScan } from '#portfolio/scan/core/tokenScan.ts'
import { TokenScanCard } from '#portfolio/scan/TokenScanCard.tsx'
import { mergeResults } from '#portfolio/search/core/mergeResults.ts'
import { isSafeSearchResult } from '#portfolio/search/core/verifiedTokens.ts'
import { PUBLISHED_TOKENS } from '#portfolio/testing/publishedTokens.ts'
import { splitVerifiedRows } from '#send/assets/splitVerifiedRows.ts'
import { swapSourceRows } from '#swap/form/swapPair.ts'

import { light } from './explore/marketRules.ts'

interface Coin {
  chainId: string
  address: string
  symbol: string
}

const NETWORKS = CHAINS.filter(({ testnet }) => !testnet).map(({ id }) => id)
const STRANGER = `0x${'e0'.repeat(20)}`
const at = (chainId: string, symbol: string): Coin => ({ chainId, address: STRANGER, symbol })

const GENUINE: readonly Coin[] = [
  { chainId: 'ethereum', address: '0x7f39C581F595B53c5cb19bD0b3f8dA6c935E2Ca0', symbol: 'wstETH' },
  { chainId: 'base', address: '0xc1CBa3fCea344f92D9239c08C0568f6F2F0ee452', symbol: 'wstETH' },
  ...PUBLISHED_TOKENS.filter(({ chainId }) => NETWORKS.includes(chainId)),
]
const STRANGERS = NETWORKS.flatMap((id) => [at(id, 'PEPE'), at(id, 'MOONCAT')])
const COPIES = NETWORKS.flatMap((id) => {
  const own = tokensForChain(id).map(({ symbol }) => symbol)
  return [...new Set([...own, ...IMITATED])].flatMap((symbol) => [
    at(id, symbol),
    at(id, symbol.replace('C', '\u0421').replace('O', '0')),
  ])
})

/** The screens that take it for a copy. There are 100 of them, from a deep pool, for $1 each. */
function doubtsOn(coin: Coin): string[] {
  const { chainId, address, symbol } = coin
  const chain = chainById(chainId) as NonNullable<ReturnType<typeof chainById>>
  const token = { ...coin, decimals: 18 }
  const facts = noFacts(tokenLists(chain))
  facts.quotes.set(address.toLowerCase(), { price: 1, poolUsd: 1e6, isBacked: 'yes' })
  const held = [{ token, raw: 100n * 10n ** 18n, ui: 100 }]
  const rows = rowsOf(chain, held, facts, { rows: new Map(), readAt: 0, isWhole: true }, 'asked')
  const groups = groupPortfolio({ rows } as unknown as Portfolio)
  const [found] = mergeResults([
    {
      ...token,
      chainName: chain.name,
      name: symbol,
      priceUsd: 1,
      liquidityUsd: 1e6,
      balanceUi: 100,
      source: 'dexscreener',
    },
  ])
  const market = {
    ...coin,
    tokenAddress: address,
    liquidityUsd: 1e6,
    ageHours: 9000,
  } as unknown as DiscoverRow
  const says = {
    home: groups.cashUsd + groups.cryptoUsd + groups.memesUsd !== 100,
    search: !found || !isSafeSearchResult(found, symbol),
    send: splitVerifiedRows(rows).unverified.length > 0,
    swap: swapSourceRows(rows).length === 0,
    terminal: riskFlags(market).some(({ label }) => label === 'Copies a known symbol'),
    explore: light(market).word === 'ex.light.copy',
    check: checkOf(coin).includes('This is not the'),
    'check without markets': checkOf(coin, false).includes('This is not the'),
  }
  // Nothing that is worth something disappears from the list.
  const isListed = [groups.cash, groups.earning, groups.crypto, groups.memes].flat().length === 1
  return isListed ? Object.entries(says).flatMap(([screen, doubts]) => (doubts ? [screen] : [])) : ['gone']
}

function checkOf(coin: Coin, isListed = true): string {
  const scan = {
    ...coin,
    name: coin.symbol,
    socials: [],
    flags: [],
    buys24h: 1,
    sells24h: 1,
  } as unknown as TokenScan
  const token = { ...coin, chainName: '', priceUsd: 1 }
  return renderToStaticMarkup(
    <QueryClientProvider client={new QueryClient()}>
      <TokenScanCard scan={isListed ? scan : null} token={token} />
    </QueryClientProvider>,
  )
}

const EVERYWHERE = ['home', 'search', 'send', 'swap', 'terminal', 'explore', 'check', 'check without markets']

test.each([
  ['genuine coin', GENUINE, []],
  ['stranger', STRANGERS, []],
  ['copy', COPIES, EVERYWHERE],
])('a %s is the same on every screen and network', (_, coins, doubts) => {
  expect(new Set(coins.map(({ chainId }) => chainId)).size).toBeGreaterThan(20)
  const said = coins.map((coin) => ({ ...coin, doubts: doubtsOn(coin) }))
  expect(said.filter((one) => one.doubts.join() !== doubts.join())).toEqual([])
})
