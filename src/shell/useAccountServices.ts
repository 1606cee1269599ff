import { useEffect } from 'react'

import { onBackgroundTick } from '#app/session/platform/backgroundService.ts'
import { pushWidgetSnapshot, setWidgetSnapshotSource } from '#app/session/platform/homeWidget.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { onTick, startOrdersLoop, stopOrdersLoop } from '#orders/ordersLoop.ts'
import { homeFacts } from '#portfolio/core/homeFacts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

/** What works for the open account beside the screens, as long as it is open. A feature adds its own. */
export function useAccountServices(accountId: string | undefined, portfolio: Portfolio | undefined): void {
  useEffect(() => {
    if (accountId === undefined) return undefined
    startOrdersLoop()
    const ends = [stopOrdersLoop, onBackgroundTick(onTick)]
    return () => ends.forEach((end) => end())
  }, [accountId])
  const home = useSettingsStore((settings) => settings.settlementChain)
  useWidget(homeFacts(portfolio, home).total)
}

/** On a phone's home screen the balance is seen without opening the wallet. One that isn't known is not shown as none. */
function useWidget(total: number | undefined): void {
  const snapshot = useLatestCallback(() =>
    total === undefined ? null : { balanceText: formatUsd(total), perpsText: '' },
  )
  useEffect(() => setWidgetSnapshotSource(snapshot), [snapshot])
  useEffect(() => {
    const shown = snapshot()
    if (shown) void pushWidgetSnapshot(shown)
  }, [total, snapshot])
}
