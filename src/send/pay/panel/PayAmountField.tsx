import { AmountField } from '#app/ui/AmountField.tsx'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { cutAmount, type PayToken } from '#send/pay/core/payTokens.ts'

import { usePayT } from './texts.ts'

/** `held` is absent while it loads. */
export function PayAmountField({
  token,
  held,
  most = held,
  value,
  onChange,
}: {
  token: PayToken
  held: bigint | undefined
  /** What "Max" takes. */
  most?: bigint | undefined
  value: string
  onChange: (text: string) => void
}) {
  const t = usePayT()
  const { symbol, decimals } = token
  const figure = held === undefined ? '—' : amountText(held, decimals, 6)
  return (
    <AmountField
      label={t('pay.amountLabel', { symbol })}
      placeholder="0.00"
      coin={symbol}
      value={value}
      onChange={onChange}
      balance={figure}
      onMax={most ? () => onChange(amountText(most, decimals)) : undefined}
      error={
        held !== undefined &&
        cutAmount(value, decimals) > held &&
        t('pay.overBalance', { amount: `${figure} ${symbol}` })
      }
    />
  )
}
