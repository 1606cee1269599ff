import { useEffect, useState } from 'react'

import { acquiredTokenTimes } from '#portfolio/acquiredTokens.ts'
import { swapRecords, type SwapRecord } from '#portfolio/activity/swapRecords.ts'

export type AcquiredAt = (token: { chainId: string; address: string; symbol: string }) => number | undefined

/** When a token came through the wallet's own screens. Looked up again with each new reading of the portfolio. */
export function useAcquiredTimes(readAt: number | undefined): AcquiredAt {
  const [timeOf, setTimeOf] = useState<AcquiredAt>(() => () => undefined)
  useEffect(() => {
    let stopped = false
    void swapRecords().then((swaps) => {
      if (!stopped) setTimeOf(() => acquiredTimes(acquiredTokenTimes(), swaps))
    })
    return () => {
      stopped = true
    }
  }, [readAt])
  return timeOf
}

function acquiredTimes(byAddress: ReadonlyMap<string, number>, swaps: readonly SwapRecord[]): AcquiredAt {
  const bySymbol = new Map<string, number>()
  for (const { outSymbol, ts, failed } of swaps) {
    const symbol = outSymbol.toUpperCase()
    if (!failed) bySymbol.set(symbol, Math.max(ts, bySymbol.get(symbol) ?? 0))
  }
  return ({ chainId, address, symbol }) =>
    byAddress.get(`${chainId}:${address.toLowerCase()}`) ?? bySymbol.get(symbol.toUpperCase())
}
