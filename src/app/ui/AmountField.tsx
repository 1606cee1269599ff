import { useId, type CSSProperties, type ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'

import { Choices } from './Choices.tsx'
import { FieldNote } from './FieldNote.tsx'
import { onEnterKey } from './onEnterKey.ts'
import { usePartsT } from './partTexts.ts'
import { useTypedAmount } from './useTypedAmount.ts'

export interface AmountFieldProps {
  label: string
  /** Plain decimal text, as `parseAmount` takes it. The field itself deals with commas and stray letters. */
  value: string
  /** Without it the field only shows an amount: the other side of a swap. */
  onChange?: ((plain: string) => void) | undefined
  /** Before the figure: "$". */
  sign?: string | undefined
  /** After the figure: a symbol, or a control such as the token picker. */
  coin?: ReactNode
  /** What there is of the coin, as a bare figure: "4,310.2", or a dash while it is unknown. */
  balance?: string | undefined
  onMax?: (() => void) | undefined
  /** Offers parts of this many base units, cut and never rounded up. 100 calls `onMax` where there is one. */
  shares?: { of: bigint; decimals: number; percents?: readonly number[] } | undefined
  note?: ReactNode
  error?: ReactNode
  placeholder?: string
  onEnter?: (() => void) | undefined
  autoFocus?: boolean
  disabled?: boolean
  /** The app's own figure: leaving the form loses nothing, and the first key replaces it. */
  proposed?: boolean
  /** The only thing on its sheet: larger, and without box and label. */
  bare?: boolean
}

export function AmountField({
  label,
  sign,
  coin,
  placeholder = '0',
  bare = false,
  ...field
}: AmountFieldProps) {
  const id = useId()
  const common = useCommonT()
  const t = usePartsT()
  const typed = useTypedAmount(field.value, field.onChange, field.proposed)
  const error = typed.error ?? field.error
  const chars = Math.max(4, (typed.input.value || placeholder).length + (sign?.length ?? 0))
  return (
    <div className={`z-amount ${bare ? 'z-amount--bare' : ''}`}>
      <div className="z-amount__box">
        {!bare && (
          <div className="z-amount__head">
            <label id={`${id}-label`} className="z-label" htmlFor={id}>
              {label}
            </label>
            {field.balance && (
              <span className="z-note z-figure">{t('amount.balance', { amount: field.balance })}</span>
            )}
            {field.onMax && (
              // Two fields on one screen have a "Max" each.
              <button
                type="button"
                aria-describedby={`${id}-label`}
                disabled={field.disabled}
                onClick={field.onMax}
              >
                {common('act.max')}
              </button>
            )}
          </div>
        )}
        <div className="z-amount__line">
          <div className="z-amount__figure" style={{ '--chars': chars } as CSSProperties}>
            <div>
              {sign && <span aria-hidden="true">{sign}</span>}
              <input
                {...typed.input}
                id={id}
                aria-label={bare ? label : undefined}
                aria-invalid={error ? true : undefined}
                aria-describedby={error || field.note ? `${id}-note` : undefined}
                placeholder={placeholder}
                autoFocus={field.autoFocus}
                disabled={field.disabled}
                onKeyDown={onEnterKey(field.onEnter)}
              />
            </div>
          </div>
          {typeof coin === 'string' ? <span className="z-amount__unit">{coin}</span> : coin}
        </div>
      </div>
      <FieldNote id={`${id}-note`} error={error} note={field.note} />
      {typed.reading && (
        <p className="z-note" role="status">
          {typed.reading}
        </p>
      )}
      <Shares {...field} />
    </div>
  )
}

const USUAL_PERCENTS = [25, 50, 75, 100]

function Shares({ shares, value, onChange, onMax, disabled = false }: Omit<AmountFieldProps, 'label'>) {
  const t = usePartsT()
  if (!shares) return null
  const { of, decimals, percents = USUAL_PERCENTS } = shares
  const textOf = (percent: number) => amountText((of * BigInt(percent)) / 100n, decimals)
  return (
    <Choices
      look="fill"
      label={t('amount.shares')}
      choices={percents.map((id) => ({ id, text: `${id}%`, disabled: disabled || of <= 0n }))}
      chosen={percents.find((percent) => of > 0n && textOf(percent) === value)}
      onChoose={(percent) => (percent === 100 && onMax ? onMax() : onChange?.(textOf(percent)))}
    />
  )
}
