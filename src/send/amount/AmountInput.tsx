import type { ReactNode } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { AmountField } from '#app/ui/AmountField.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd, formatUsdPrice } from '#lib/format/usd.ts'

import { useAmountT } from './texts.ts'
import type { AmountUnits } from './useAmountUnits.ts'

export function AmountInput({
  label,
  symbol,
  value,
  onChange,
  balance,
  onMax,
  maxed,
  units,
  note,
  error,
}: {
  label: string
  symbol: string
  /** In tokens. */
  value: string
  onChange: (text: string) => void
  balance?: string | undefined
  onMax?: (() => void) | undefined
  /** Everything goes, however much that will be; the function goes back to typing. */
  maxed?: (() => void) | undefined
  units?: AmountUnits
  note?: ReactNode
  error?: ReactNode
}) {
  const t = useAmountT()
  if (maxed) {
    return (
      <AmountField
        label={label}
        disabled
        value={t('shared.allMax')}
        note={<LinkButton onClick={maxed}>{t('shared.specificAmount')}</LinkButton>}
      />
    )
  }
  const dollars = units?.unit === 'usd'
  const worth = units && worthOf(units, symbol, t)
  const switchLabel = dollars ? t('amount.enterInSymbol', { symbol }) : t('amount.enterInUsd')
  return (
    <AmountField
      label={dollars ? t('amount.usdLabel') : label}
      sign={dollars ? '$' : undefined}
      value={dollars ? units.usdText : value}
      onChange={dollars ? units.setUsdText : onChange}
      balance={balance}
      onMax={onMax}
      coin={
        units ? (
          <button
            className="z-chip"
            type="button"
            disabled={!dollars && !units.price}
            aria-label={switchLabel}
            title={switchLabel}
            onClick={units.switchUnit}
          >
            <Icon name="trade" small />
            {dollars ? symbol : '$'}
          </button>
        ) : (
          symbol
        )
      }
      error={error}
      note={
        <>
          {worth}
          {worth && note && <br />}
          {note}
        </>
      }
    />
  )
}

/** The same amount in the other unit. */
function worthOf(
  { unit, usdText, converted, amountText, price }: AmountUnits,
  symbol: string,
  t: ReturnType<typeof useAmountT>,
): ReactNode {
  if (!price) return t('amount.noPrice', { symbol })
  if (unit === 'token') return Number(amountText) > 0 ? `≈ ${formatUsd(Number(amountText) * price)}` : null
  const priceText = formatUsdPrice(price)
  if (converted === null)
    return Number(usdText) > 0
      ? t('amount.tooSmall', { symbol })
      : t('amount.atAbout', { price: priceText, symbol })
  const amount = `${formatAmount(Number(converted), 8)} ${symbol}`
  return renderRichText(t('amount.sends', { amount, price: priceText, symbol }), {
    amt: (inner) => <b>{inner}</b>,
  })
}
