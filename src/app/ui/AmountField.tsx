import { useId, type CSSProperties, type ReactNode } from 'react'

import { onEnterKey } from './onEnterKey.ts'
import { Notice } from './Notice.tsx'

/**
 * A typed amount, the largest thing on its sheet. `sign` stands before it ("$"), `unit` behind it ("MON").
 * The text is passed on as typed: the feature decides what it accepts.
 */
export function AmountField({
  label,
  value,
  onChange,
  sign,
  unit,
  note,
  error,
  onEnter,
  autoFocus,
}: {
  label: string
  value: string
  onChange: (text: string) => void
  sign?: string
  unit?: string
  /** What is available, and in which coin. */
  note?: ReactNode
  error?: ReactNode
  onEnter?: (() => void) | undefined
  autoFocus?: boolean
}) {
  const id = useId()
  const chars = Math.max(4, value.length + (sign?.length ?? 0) + (unit ? unit.length + 1 : 0))
  return (
    <div className="z-amount-room" style={{ '--chars': chars } as CSSProperties}>
      <label className="z-amount">
        <span aria-hidden="true">{sign}</span>
        <span className="z-fit">
          <span aria-hidden="true">{value || '0'}</span>
          <input
            aria-label={unit ? `${label}, ${unit}` : label}
            aria-invalid={error ? true : undefined}
            aria-describedby={error || note ? id : undefined}
            size={1}
            inputMode="decimal"
            autoComplete="off"
            placeholder="0"
            value={value}
            autoFocus={autoFocus}
            onChange={(event) => onChange(event.target.value)}
            onKeyDown={onEnterKey(onEnter)}
          />
        </span>
        {unit && (
          <span className="z-amount__unit" aria-hidden="true">
            {unit}
          </span>
        )}
      </label>
      {error ? (
        <Notice tone="bad" id={id}>
          {error}
        </Notice>
      ) : (
        <p className="z-note" id={id}>
          {note}
        </p>
      )}
    </div>
  )
}
