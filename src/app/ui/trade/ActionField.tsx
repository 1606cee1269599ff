import './positions.css'

import { useId, type ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { FieldNote } from '#app/ui/FieldNote.tsx'
import { onEnterKey } from '#app/ui/onEnterKey.ts'
import { useTypedAmount } from '#app/ui/useTypedAmount.ts'

/** What the field shows between its edge and "Max" on a phone, in Latin letters. */
const PLACEHOLDER_FITS = 16

/** For a row or a card that has several: borrow, repay. */
export function ActionField({
  label,
  placeholder = label,
  value,
  onChange,
  onMax,
  verb,
  onAct,
  ready,
  busy = false,
  risky = false,
  note,
  error,
}: {
  /** "Borrow USDC"; also the placeholder, unless there is one. */
  label: string
  /** A long one stands under the field, whole. */
  placeholder?: string
  /** Plain decimal text, as `parseAmount` takes it. */
  value: string
  onChange: (plain: string) => void
  onMax?: (() => void) | undefined
  verb: string
  onAct: () => void
  /** The amount can be acted on. While it can't, `note` says what is missing. */
  ready: boolean
  busy?: boolean
  /** The button is red. */
  risky?: boolean
  note?: ReactNode
  error?: ReactNode
}) {
  const id = useId()
  const common = useCommonT()
  const typed = useTypedAmount(value, onChange)
  const fault = typed.error ?? error
  const possible = ready && !fault
  const isLong =
    placeholder !== label && placeholder.replace(/[\u2e80-\uffff]/g, 'xx').length > PLACEHOLDER_FITS
  return (
    <div className="z-field" role="group" aria-label={label}>
      <div className="z-do">
        <div className="z-input">
          <input
            {...typed.input}
            aria-label={label}
            aria-invalid={fault ? true : undefined}
            aria-describedby={fault || note ? id : undefined}
            placeholder={isLong ? '0' : placeholder}
            readOnly={busy}
            onKeyDown={onEnterKey(possible && !busy ? onAct : undefined)}
          />
          {onMax && (
            <button type="button" disabled={busy} onClick={onMax}>
              {common('act.max')}
            </button>
          )}
        </div>
        <Button intent={risky ? 'bad' : 'ghost'} disabled={!possible && !busy} busy={busy} onClick={onAct}>
          {verb}
        </Button>
      </div>
      {typed.reading && (
        <p className="z-note" role="status">
          {typed.reading}
        </p>
      )}
      {isLong && <p className="z-note">{placeholder}</p>}
      <FieldNote id={id} error={fault} note={note} />
    </div>
  )
}
