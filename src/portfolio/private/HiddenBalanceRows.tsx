import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import type { HiddenBalance } from '#portfolio/core/splitPrivateHoldings.ts'

import { usePrivateT } from './texts.ts'

export const MASK_TEXT = '••••'

/** `onOpen` stands in for the way to its panel. */
export function HiddenBalanceRows({
  balances,
  hidden = false,
  onOpen,
}: {
  balances: readonly HiddenBalance[]
  hidden?: boolean
  onOpen?: () => void
}) {
  const t = usePrivateT()
  const { open, has } = usePanels()
  return balances.map(({ symbol, amount, usd }) => (
    <Row
      key={symbol}
      icon="eyeOff"
      name={t('pbc.hidden')}
      note={t('pbc.hiddenNote')}
      value={hidden ? MASK_TEXT : formatUsd(usd)}
      under={`${hidden ? MASK_TEXT : formatCoinAmount(amount)} ${symbol}`}
      onClick={onOpen ?? (has('confidential') ? () => open('confidential') : undefined)}
    />
  ))
}
