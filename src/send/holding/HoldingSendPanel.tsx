import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { holdingSendTarget } from '#portfolio/core/holdingSendTarget.ts'

import { HoldingSendScreen } from './HoldingSendScreen.tsx'

export function HoldingSendPanel({ account, holding, onClose }: PanelProps<'holdingsend'>) {
  const target = holdingSendTarget(holding)
  if (!target) return null
  return (
    <HoldingSendScreen
      target={target}
      account={account}
      max={holding.amount ?? 0}
      maxRaw={holding.raw}
      onClose={onClose}
    />
  )
}
