/*
 * Draws a whole row as one switch button. It keeps no state of its own: a press hands `!on` to
 * `onChange`, and the switch moves only once the caller passes the new `on` back.
 */
import type { IconName } from './icons.ts'
import { RowMark } from './RowMark.tsx'

export function ToggleRow({
  on,
  onChange,
  label,
  note,
  icon,
  bare,
  disabled = false,
}: {
  on: boolean
  onChange: (on: boolean) => void
  label: string
  note?: string
  icon?: IconName
  bare?: boolean
  disabled?: boolean
}) {
  return (
    <button
      className="z-row"
      type="button"
      role="switch"
      aria-checked={on}
      disabled={disabled}
      onClick={() => onChange(!on)}
    >
      <RowMark icon={icon} bare={bare} />
      <span className="z-row__a">
        <span className="z-name">{label}</span>
        {note && <span className="z-note">{note}</span>}
      </span>
      <i className="z-switch" />
    </button>
  )
}
