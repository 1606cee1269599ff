import { useCallback, useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'

import { helloTradeMarketFeed as feed } from '#trading/hellotrade/client/HelloTradeMarketFeed.ts'
import type { HelloTradeInstrument, HelloTradeTicker } from '#trading/hellotrade/core/records.ts'

/** The active markets. Their tickers are kept coming, but draw nothing: whatever shows one asks with `useTicker`. */
export function useMarkets(): readonly HelloTradeInstrument[] {
  const [markets, setMarkets] = useState<readonly HelloTradeInstrument[]>([])
  useEffect(
    () => feed.onInstruments((all) => setMarkets(all.filter((one) => one.activityStatus === 'ACTIVE'))),
    [],
  )
  // Before the rows' own subscriptions, so that all symbols are asked for in one frame.
  useLayoutEffect(
    () =>
      feed.onTicker(
        markets.map(({ symbol }) => symbol),
        () => undefined,
      ),
    [markets],
  )
  return markets
}

export function useTicker(symbol: string): HelloTradeTicker | undefined {
  const subscribe = useCallback((changed: () => void) => feed.onTicker([symbol], changed), [symbol])
  return useSyncExternalStore(subscribe, () => feed.ticker(symbol))
}

export const useFeedIsOpen = (): boolean => useSyncExternalStore(feed.onOpenChange, feed.isOpen)
