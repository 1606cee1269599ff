import { useEffect } from 'react'

import { pushWidgetSnapshot, setWidgetSnapshotSource } from '#app/session/platform/homeWidget.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { type ExternalView, homeFacts } from '#portfolio/core/homeFacts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

/** On a phone's home screen the balance is seen without opening the wallet. One that isn't known is not shown as none. */
export function useHomeWidget(portfolio: Portfolio | undefined, external?: ExternalView): void {
  const home = useSettingsStore((settings) => settings.settlementChain)
  const { total } = homeFacts(portfolio, home, external)
  const snapshot = useLatestCallback(() =>
    total === undefined ? null : { balanceText: formatUsd(total), perpsText: '' },
  )
  useEffect(() => setWidgetSnapshotSource(snapshot), [snapshot])
  useEffect(() => {
    const shown = snapshot()
    if (shown) void pushWidgetSnapshot(shown)
  }, [total, snapshot])
}
