import { useRef, type ReactNode } from 'react'

import { useUiT } from './texts.ts'
import { useFocusTrap } from './useFocusTrap.ts'
import { useModalLock } from './useModalLock.ts'

/** A surface over the whole screen: work with several fields. It starts with a `PanelBar`. */
export function Panel({
  children,
  onClose,
  className = '',
  z,
  label,
  wide = false,
}: {
  children: ReactNode
  /** Called on Escape. Without it the panel can't be left that way. */
  onClose?: (() => void) | undefined
  className?: string
  z?: number
  label?: string
  /** Tables and charts get the width of a large screen. */
  wide?: boolean
}) {
  const t = useUiT()
  const body = useRef<HTMLDivElement>(null)
  useModalLock(onClose)
  useFocusTrap(body)
  return (
    <div className={`panel z-panel ${className}`} style={{ zIndex: z }}>
      <div
        ref={body}
        className={`z-page ${wide ? '' : 'z-page--panel'}`}
        role="dialog"
        aria-modal="true"
        aria-label={label ?? t('ui.panelLabel')}
        tabIndex={-1}
      >
        {children}
      </div>
    </div>
  )
}
