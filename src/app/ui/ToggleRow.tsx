import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

/** A setting that is on or off, said in words. */
export function ToggleRow({
  on,
  onChange,
  label,
  note,
  icon,
  bare = false,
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
      {icon ? (
        <span className={`z-mark ${bare ? 'z-mark--bare' : 'z-mark--icon'}`}>
          <Icon name={icon} />
        </span>
      ) : (
        <span />
      )}
      <span className="z-row__a">
        <span className="z-name">{label}</span>
        {note && <span className="z-note">{note}</span>}
      </span>
      <i className="z-switch" />
    </button>
  )
}
