/*
 * Gathers what the screen shows of one account: the market list, mid prices, the account's
 * standing and its open orders. Each is a separate query with its own interval, so one that fails
 * doesn't empty the others. The results are joined on render, and the shared desk gets a way to
 * reread the standing and the orders.
 */
import { useRef } from 'react'

import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fetchMarkets, fetchMids } from '#trading/hyperliquid/client/marketReads.ts'
import { fetchOpenOrders, type HlAccount, readAccount } from '#trading/hyperliquid/client/reads.ts'
import { equityAt } from '#trading/hyperliquid/core/account.ts'
import { useDesk } from '#trading/perps/screen/useDesk.ts'
import { useVenueQuery } from '#trading/perps/screen/useVenueQuery.ts'

export const VENUE = 'Hyperliquid'

export type Hyperliquid = ReturnType<typeof useHyperliquid>

export function useHyperliquid(account: WalletAccount) {
  const address = account.evmAddress
  const wasWhole = useRef(false)
  const markets = useVenueQuery(
    [VENUE, 'markets'],
    async () => {
      const found = await fetchMarkets()
      // A position can only be closed on a market that is known, so a shorter list doesn't replace a longer one.
      if (found.problem && wasWhole.current) throw found.problem
      // Turns true with the first complete list and stays so. Until then a list with a problem is
      // accepted, because there is no longer one to protect.
      wasWhole.current ||= !found.problem
      return found
    },
    30_000,
  )
  const mids = useVenueQuery([VENUE, 'mids'], fetchMids, 4000)
  // An answer that fails later keeps its last value, whatever became of the others.
  const latest = useRef<HlAccount>(undefined)
  const standing = useVenueQuery(
    [VENUE, 'account', address],
    async () => (latest.current = await readAccount(address, latest.current?.answers)),
    15_000,
  )
  const open = useVenueQuery([VENUE, 'orders', address], () => fetchOpenOrders(address), 15_000)
  // The mark price stands in for a missing mid, and 0 means that neither is known.
  const priceOf = (coin: string) => mids.data?.get(coin) ?? markets.data?.ctxs.get(coin)?.mark ?? 0
  // Equity is worked out on render from the newest prices, so it can move between two account
  // reads.
  const view = standing.data && { ...standing.data, equity: equityAt(standing.data, priceOf) }
  // A failed standing counts even without data. Failed markets count only while an older list is
  // still there; without one, `listingError` carries the error.
  const failed = [standing, markets].find((read) => read.isError && (read === standing || read.data))
  return {
    trader: { account, keyring },
    desk: useDesk(VENUE, address, () => Promise.all([standing.refetch(), open.refetch()])),
    listing: markets.data,
    listingError: markets.data ? markets.data.problem : markets.error,
    view,
    orders: open.data?.orders ?? [],
    /** What the venue doesn't answer about. */
    unread: view && !standing.isError ? view.unread : [],
    hasAllOrders: !open.isError && open.data?.isWhole !== false,
    isKnown: !standing.isPending && !markets.isPending,
    outage: failed && { sinceMs: failed.dataUpdatedAt },
    marketOf: (coin: string | undefined) => markets.data?.markets.find((market) => market.coin === coin),
    priceOf,
  }
}
