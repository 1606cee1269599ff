import { useEffect } from 'react'

import { pushWidgetSnapshot, setWidgetSnapshotSource } from '#app/session/platform/homeWidget.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { formatUsd } from '#lib/format/usd.ts'

/** On a phone's home screen the balance is seen without opening the wallet. One that isn't known is not shown as none. */
export function useHomeWidget(total: number | undefined): void {
  const snapshot = useLatestCallback(() =>
    total === undefined ? null : { balanceText: formatUsd(total), perpsText: '' },
  )
  useEffect(() => setWidgetSnapshotSource(snapshot), [snapshot])
  useEffect(() => {
    const shown = snapshot()
    if (shown) void pushWidgetSnapshot(shown)
  }, [total, snapshot])
}
