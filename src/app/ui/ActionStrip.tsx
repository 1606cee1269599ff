/*
 * Draws a labelled group of icon buttons in the order of the array; a press runs that entry's own
 * `onClick`.
 */
import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'

export interface Key {
  /**
   * Serves as the React key, so it must be unique within one strip.
   */
  id: string
  icon: IconName
  text: string
  onClick: () => void
  /** The one that this person most likely wants. */
  lit?: boolean
}

export function ActionStrip({ label, keys }: { label: string; keys: readonly Key[] }) {
  return (
    <div className="z-keys" role="group" aria-label={label}>
      <div>
        {keys.map(({ id, icon, text, onClick, lit }) => (
          <button key={id} className={lit ? 'is-lit' : undefined} type="button" onClick={onClick}>
            <Icon name={icon} />
            {text}
          </button>
        ))}
      </div>
    </div>
  )
}
