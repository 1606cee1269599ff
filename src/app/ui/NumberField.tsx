import { useId, type ReactNode } from 'react'

import { FieldNote } from './FieldNote.tsx'
import { onEnterKey } from './onEnterKey.ts'
import { useTypedAmount } from './useTypedAmount.ts'

/** Name, figure and unit in one line, so that the figures of several fields align: a price, a size, a percentage. */
export function NumberField({
  label,
  unit,
  value,
  onChange,
  placeholder = '0',
  note,
  error,
  onEnter,
  disabled,
  proposed,
}: {
  label: string
  unit?: string
  /** Plain decimal text, as `parseAmount` takes it. */
  value: string
  onChange: (plain: string) => void
  placeholder?: string
  note?: ReactNode
  error?: ReactNode
  onEnter?: (() => void) | undefined
  disabled?: boolean
  /** The app's own figure: leaving the form loses nothing, and the first key replaces it. */
  proposed?: boolean
}) {
  const id = useId()
  const typed = useTypedAmount(value, onChange, proposed)
  const fault = typed.error ?? error
  const said = typed.reading ?? note
  return (
    <div className="z-field">
      <label className="z-input z-input--figure">
        <span>{label}</span>
        <input
          {...typed.input}
          aria-label={unit ? `${label}, ${unit}` : label}
          aria-invalid={fault ? true : undefined}
          aria-describedby={fault || said ? id : undefined}
          placeholder={placeholder}
          disabled={disabled}
          onKeyDown={onEnterKey(onEnter)}
        />
        {unit && <span>{unit}</span>}
      </label>
      <FieldNote id={id} error={fault} note={said} />
    </div>
  )
}
