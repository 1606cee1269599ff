import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { fetchMarkets, fetchMids } from '#trading/hyperliquid/client/marketReads.ts'
import { fetchAccount, fetchOpenOrders } from '#trading/hyperliquid/client/reads.ts'
import { useDesk } from '#trading/perps/screen/useDesk.ts'
import { useVenueQuery } from '#trading/perps/screen/useVenueQuery.ts'

export const VENUE = 'Hyperliquid'

export type Hyperliquid = ReturnType<typeof useHyperliquid>

/** The venue as the panel sees it: markets, prices and the account, kept fresh, and the desk that acts on them. */
export function useHyperliquid(account: WalletAccount) {
  const address = account.evmAddress
  const markets = useVenueQuery([VENUE, 'markets'], fetchMarkets, 30_000)
  const mids = useVenueQuery([VENUE, 'mids'], fetchMids, 4000)
  const standing = useVenueQuery(
    [VENUE, 'account', address],
    () => Promise.all([fetchAccount(address), fetchOpenOrders(address)]),
    15_000,
  )
  const [view, orders = []] = standing.data ?? []
  const failed = [standing, markets].find((read) => read.isError && (read === standing || read.data))
  return {
    trader: { account, keyring },
    desk: useDesk(VENUE, address, standing.refetch),
    listing: markets.data,
    listingError: markets.data ? null : markets.error,
    view,
    orders,
    outage: failed && { sinceMs: failed.dataUpdatedAt },
    marketOf: (coin: string | undefined) => markets.data?.markets.find((market) => market.coin === coin),
    priceOf: (coin: string) => mids.data?.get(coin) ?? markets.data?.ctxs.get(coin)?.mark ?? 0,
  }
}
