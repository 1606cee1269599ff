import { AmountField } from '#app/ui/AmountField.tsx'
import { NEAR_DECIMALS } from '#core/chains/near/nearCosts.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { nearFigure } from '#near/figures.ts'
import { useNearT } from '#near/texts.ts'
import { readAmount, type TypedAmount } from '#near/tradeForm.ts'

export interface StakeInput {
  readonly text: string
  readonly symbol: 'NEAR' | 'stNEAR'
  /** Undefined while unknown. */
  readonly most: bigint | undefined
  /** What there is, where not all of it can be moved. */
  readonly held?: bigint | undefined
}

export const parseNearAmount = ({ text, symbol, most = 0n }: StakeInput): TypedAmount =>
  readAmount(text, { symbol, decimals: NEAR_DECIMALS }, most)

interface StakeAmountProps {
  input: StakeInput
  onChange: (text: string) => void
  /** Max is cut after this many decimals; without it, it is exact. */
  maxPlaces?: number | undefined
  disabled: boolean
}

export function StakeAmount({ input, onChange, maxPlaces, disabled }: StakeAmountProps) {
  const t = useNearT()
  const { text, symbol, most, held = most } = input
  return (
    <AmountField
      label={t('amountIn', input)}
      value={text}
      onChange={onChange}
      coin={symbol}
      balance={held === undefined ? '—' : nearFigure(held)}
      onMax={most === undefined ? undefined : () => onChange(amountText(most, NEAR_DECIMALS, maxPlaces))}
      error={most !== undefined && parseNearAmount(input).error}
      disabled={disabled}
    />
  )
}
