import { AmountField } from '#app/ui/AmountField.tsx'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { usePqT } from '#pq/texts.ts'

import { type PqHolder, PqTokenField } from './PqTokenField.tsx'
import { limitFigure } from './sums.ts'

export interface PqAmountProps {
  view: PqHolder
  label?: string
  token: PortfolioToken
  onToken: (token: PortfolioToken) => void
  value: string
  onChange: (text: string) => void
  /** What `readPqAmount` found. */
  most: bigint | undefined
  fault: string | undefined
  note?: string | undefined
}

export function PqAmountField({
  view,
  label,
  token,
  onToken,
  value,
  onChange,
  most,
  fault,
  note,
}: PqAmountProps) {
  const t = usePqT()
  const held = token.address === 'native' ? view.coinRaw : most
  return (
    <AmountField
      label={label ?? t('swap.pay')}
      value={value}
      onChange={onChange}
      coin={<PqTokenField label={t('swap.pay')} view={view} value={token} onChange={onToken} />}
      balance={held === undefined ? undefined : limitFigure(held, token)}
      onMax={most ? () => onChange(amountText(most, token.decimals)) : undefined}
      note={note}
      error={fault}
    />
  )
}
