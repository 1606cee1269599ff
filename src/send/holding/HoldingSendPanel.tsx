import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { holdingSendTarget } from '#portfolio/core/holdingSendTarget.ts'
import { spendableOf } from '#portfolio/core/spendableOf.ts'

import { HoldingSendScreen } from './HoldingSendScreen.tsx'

export function HoldingSendPanel({ account, holding, ...given }: PanelProps<'holdingsend'>) {
  const target = holdingSendTarget(holding)
  if (!target) return null
  return <HoldingSendScreen target={target} account={account} {...spendableOf(holding)} {...given} />
}
