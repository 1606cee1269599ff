import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

/** A round button with a drawing only. `label` is its name for screen readers and on hover. */
export function IconButton({
  icon,
  label,
  onClick,
  raised = false,
  disabled = false,
  pressed,
  expanded,
}: {
  icon: IconName
  label: string
  onClick: () => void
  /** On a surface of its own, for places above a picture or a moon. */
  raised?: boolean
  disabled?: boolean
  /** For what is on or off; on is filled. */
  pressed?: boolean
  /** It shows and hides something. */
  expanded?: boolean
}) {
  return (
    <button
      className={`z-round ${raised ? 'z-round--key' : ''}`}
      type="button"
      aria-label={label}
      title={label}
      aria-pressed={pressed}
      aria-expanded={expanded}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon name={icon} small={!raised} filled={pressed === true} />
    </button>
  )
}
