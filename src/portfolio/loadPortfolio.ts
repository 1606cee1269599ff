/*
 * Loads all enabled networks side by side and merges their rows into one portfolio. The major
 * prices are requested once and the promise is shared by the networks, the settlement prices and,
 * through the rows, the totals. In privacy mode that promise holds an empty map, and nothing is
 * requested for it.
 */
import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import type { Portfolio, PortfolioRow } from './core/portfolio.ts'
import { loadNetworkRows } from './loadNetworkRows.ts'
import { getMajorTokenData, type MajorTokens } from './market/majorTokens.ts'

const MAJORS_MS = 8000

export async function loadPortfolio(account: WalletAccount): Promise<Portfolio> {
  const settings = useSettingsStore.getState()
  const networks = enabledNetworks(settings)
  const none: MajorTokens = new Map()
  const majors = settings.privacyMode
    ? Promise.resolve(none)
    : withTimeout(getMajorTokenData(), MAJORS_MS, none)
  // A network that fails must not take the others along. Results keep the order of `networks`, by
  // which a rejection finds its id below.
  const loads = await Promise.allSettled(
    networks.map((chain) => loadNetworkRows(chain, account, settings.privacyMode, majors)),
  )
  // Rows without a price sort as 0 dollars, and among equals the larger amount comes first.
  const rows = loads
    .flatMap((load) => (load.status === 'fulfilled' ? load.value : []))
    .toSorted((a, b) => (b.usd ?? 0) - (a.usd ?? 0) || b.ui - a.ui)
  const known = await majors
  const priceOf = (symbol: string) => known.get(symbol)?.price ?? null
  return {
    rows,
    totalUsd: rows.reduce((sum, { usd }) => sum + (usd ?? 0), 0),
    totalChange24h: meanChange(rows, 'change24h'),
    totalChange7d: meanChange(rows, 'change7d'),
    totalChange30d: meanChange(rows, 'change30d'),
    settlementUsd: {
      MON: priceOf('MON'),
      SOL: priceOf('SOL'),
      ETH: priceOf('ETH'),
      BNB: priceOf('BNB'),
      USDT0: 1,
    },
    pricedEverything: rows.every(({ usd, ui }) => usd !== null || ui === 0),
    chainErrors: loads.flatMap((load, index) =>
      load.status === 'rejected'
        ? [{ chainId: networks[index]?.id ?? '', error: messageOf(load.reason) }]
        : [],
    ),
    fetchedAt: Date.now(),
  }
}

function meanChange(
  rows: readonly PortfolioRow[],
  period: 'change24h' | 'change7d' | 'change30d',
): number | null {
  // Weighted by worth: 300 dollars at 10 and 100 dollars at -2 give (3000 - 200) / 400 = 7. Rows
  // without a price or a change stay out of both sums, and null means that none was left.
  let worth = 0
  let moved = 0
  for (const { usd, [period]: change } of rows) {
    if (usd === null || usd <= 0 || change === null) continue
    worth += usd
    moved += usd * change
  }
  return worth > 0 ? moved / worth : null
}

function messageOf(error: unknown): string {
  return error instanceof Error && error.message ? error.message : String(error)
}
