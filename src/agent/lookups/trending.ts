import { DISCOVER_NETWORKS, getDiscoverFeed, riskFlags } from '#agent/marketLibrary.ts'
import { dollars, signedPercent } from '#agent/prompt/figures.ts'
import { sanitizeUntrusted, untrustedBlock } from '#agent/prompt/framing.ts'
import { namedChain } from '#core/chains/namedChain.ts'
import { formatUsdPrice } from '#lib/format/usd.ts'
import { isSilent } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import type { DiscoverFeed } from '#portfolio/pools/core/poolPaths.ts'

import { type Lookup, MARKETS_SILENT, flagsText } from './lookup.ts'

export const lookUp: Lookup = async ({ chain = 'monad', feed: wanted }) => {
  const feed = wanted || 'trending'
  if (isSilent('market')) return MARKETS_SILENT
  const networks = Object.keys(DISCOVER_NETWORKS)
  const network = namedChain(chain)?.id ?? ''
  if (!networks.includes(network))
    return `No market feed for "${sanitizeUntrusted(chain.trim().toLowerCase(), 30)}". Feeds exist for: ${networks.slice(0, 14).join(', ')}…`

  const rows = await feedRows(network, feed)
  if (rows.length === 0) {
    return feed === 'gainers'
      ? `Nothing on ${network} with real liquidity and volume is up more than 1% in 24h right now. Say that plainly; do not reach for thin pools to fill the list.`
      : `The ${feed} feed for ${network} returned nothing right now.`
  }
  return `${untrustedBlock(`${feed} on ${network}`, rows.slice(0, 6).map(line).join('\n'))}
Report these as what is moving, with their risk flags — never as a recommendation. A listing here is not an endorsement; scan one before proposing a buy.`
}

async function feedRows(network: string, feed: string): Promise<DiscoverRow[]> {
  const read = (kind: DiscoverFeed) =>
    withTimeout(
      getDiscoverFeed(network, kind, kind === 'top' ? { sort: 'h24_volume_usd_desc' } : {}),
      10_000,
      [],
    )
  if (feed !== 'gainers') return read(feed === 'new' ? 'new' : feed === 'volume' ? 'top' : 'trending')
  return filterMovers([...(await read('trending')), ...(await read('top'))]).filter(
    ({ change24h }) => change24h >= 1,
  )
}

/** One row for each token with a real market, the largest gain first. */
export function filterMovers(
  rows: readonly DiscoverRow[],
  minLiquidity = 25_000,
  minVolume = 10_000,
): DiscoverRow[] {
  const real = rows.filter(
    ({ liquidityUsd, volume24h, change24h }) =>
      liquidityUsd >= minLiquidity && volume24h >= minVolume && Number.isFinite(change24h),
  )
  const tokens = real.map(({ tokenAddress }) => tokenAddress.toLowerCase())
  return real
    .filter(({ tokenAddress }, at) => tokens.indexOf(tokenAddress.toLowerCase()) === at)
    .sort((a, b) => b.change24h - a.change24h)
}

function line(row: DiscoverRow, at: number): string {
  const facts = [
    row.uncheckedPrice ? 'price unchecked' : formatUsdPrice(row.priceUsd, { plain: true }),
    `${signedPercent(row.change24h)} 24h`,
    `liquidity ${dollars(row.liquidityUsd)}`,
    `volume ${dollars(row.volume24h)}`,
    age(row.ageHours),
  ]
  const head = `${at + 1}. ${sanitizeUntrusted(row.symbol, 24)} — ${facts.join(', ')}`
  return [head, row.tokenAddress, flagsText(riskFlags(row))].filter(Boolean).join(' · ')
}

function age(hours: number): string {
  if (!Number.isFinite(hours)) return 'age unknown'
  return hours < 48 ? `${Math.round(hours)}h old` : `${Math.round(hours / 24)}d old`
}
