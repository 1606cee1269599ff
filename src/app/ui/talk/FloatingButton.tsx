import './write.css'

import { createPortal } from 'react-dom'

import { Icon } from '#app/ui/Icon.tsx'
import type { IconName } from '#app/ui/icons.ts'

/** A round button above the foot of the page, wherever the person has scrolled to. */
export function FloatingButton({
  icon,
  label,
  onClick,
}: {
  icon: IconName
  label: string
  onClick: () => void
}) {
  return createPortal(
    <button className="z-fab" type="button" aria-label={label} title={label} onClick={onClick}>
      <Icon name={icon} />
    </button>,
    document.body,
  )
}
