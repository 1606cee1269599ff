import { useEffect, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { HelloTradeConnection } from '#trading/hellotrade/client/HelloTradeConnection.ts'
import {
  checkHelloTradeRegion,
  fetchHelloTradeOpenOrders,
  fetchHelloTradeSummary,
  hasHelloTradeAccess,
  readHelloTradeWalletUsdc,
} from '#trading/hellotrade/client/rest.ts'
import { type Line, stayConnected } from '#trading/hellotrade/client/stayConnected.ts'
import {
  type HelloTradeAccountSummary,
  type HelloTradeReport,
  newerSummary,
} from '#trading/hellotrade/core/records.ts'
import { useDesk } from '#trading/perps/screen/useDesk.ts'
import { useVenueQuery } from '#trading/perps/screen/useVenueQuery.ts'

import { useFeedIsOpen, useMarkets } from './feedHooks.ts'
import { toastReport } from './toastReport.ts'

export const VENUE = 'HelloTrade'
const REFRESH_MS = 20_000

/** What an account that the venue doesn't know yet has. */
const NOTHING: HelloTradeAccountSummary = { time: 0, withdrawable: 0, accountValue: 0, positions: [] }

export type HelloTrade = ReturnType<typeof useHelloTrade>

export function useHelloTrade(account: WalletAccount) {
  const address = account.evmAddress
  const trader = { account, keyring }
  const [isAdmitted, setAdmitted] = useState(false)
  const access = useVenueQuery(
    [VENUE, 'access', address],
    () => hasHelloTradeAccess(address),
    !isAdmitted && REFRESH_MS,
  )
  if (access.data && !isAdmitted) setAdmitted(true)
  const place = useVenueQuery([VENUE, 'region'], checkHelloTradeRegion, false)
  const region = place.data
  const wallet = useVenueQuery([VENUE, 'wallet', address], () => readHelloTradeWalletUsdc(address), false)

  const [summary, setSummary] = useState<HelloTradeAccountSummary | null>(null)
  const hear = (heard: HelloTradeAccountSummary | null) => setSummary((known) => newerSummary(known, heard))
  const orders = useVenueQuery(
    [VENUE, 'orders', address],
    async () => {
      const read = fetchHelloTradeSummary(address).then((found) => hear(found ?? NOTHING))
      return (await Promise.all([fetchHelloTradeOpenOrders(address), read]))[0]
    },
    REFRESH_MS,
  )

  const create = useLatestCallback(() => {
    const connection = new HelloTradeConnection(trader)
    connection.onSummary(hear)
    connection.onReport((report: HelloTradeReport) => {
      toastReport(report)
      if (report.messageType.endsWith('Margin')) void wallet.refetch()
      void orders.refetch()
    })
    return connection
  })
  // Reports of the time without a line are lost.
  const catchUp = useLatestCallback(() => void Promise.all([orders.refetch(), wallet.refetch()]))
  const [line, setLine] = useState<Line>({})
  const [attempt, setAttempt] = useState(0)
  const mayTrade = isAdmitted && region?.ok === true
  useEffect(() => {
    if (!mayTrade) return undefined
    return stayConnected(create, (now) => {
      setLine(now)
      if (now.live) catchUp()
    })
  }, [mayTrade, attempt, create, catchUp])

  const hasPrices = useFeedIsOpen()
  return {
    trader,
    desk: useDesk(VENUE, address, orders.refetch),
    markets: useMarkets(),
    hasPrices,
    region,
    isKnown: !place.isPending && !access.isPending,
    mayTrade,
    needsInvite: !isAdmitted && access.data === false,
    admit: () => setAdmitted(true),
    connection: line.live,
    isLive: line.live !== undefined && hasPrices,
    connectError: line.error,
    connectAgain: () => {
      setLine({})
      setAttempt(attempt + 1)
    },
    summary: summary ?? undefined,
    orders: orders.data ?? [],
    outage: orders.isError ? { sinceMs: orders.dataUpdatedAt || (summary?.time ?? 0) } : undefined,
    walletUsd: wallet.data,
    readWallet: wallet.refetch,
  }
}
