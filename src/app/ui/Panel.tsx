import { useRef, type ReactNode } from 'react'

import { holdsWriting } from './isWritten.ts'
import { useUiT } from './texts.ts'
import { useFocusTrap } from './useFocusTrap.ts'
import { closePressedSurface, useModalLock } from './useModalLock.ts'

/**
 * A modal surface for work with several fields: the whole screen, or all of it beside the navigation. It starts with a
 * `PanelBar`.
 */
export function Panel({
  children,
  onClose,
  className = '',
  z,
  label,
  wide = false,
}: {
  children: ReactNode
  /** Called on Escape, and on a press beside a panel in which nothing is written. Without it the panel can't be left that way. */
  onClose?: (() => void) | undefined
  className?: string
  z?: number
  label?: string
  /** Tables, charts and `Columns` get the width of a large screen. */
  wide?: boolean
}) {
  const t = useUiT()
  const body = useRef<HTMLDivElement>(null)
  useModalLock(onClose)
  useFocusTrap(body)
  return (
    <>
      <div
        className="z-beside-panel"
        style={{ zIndex: z }}
        onPointerDown={(event) => {
          // Half a form would be lost to a slip. "Close" stays in sight, and a review only leads back to its form.
          if (!onClose || holdsWriting(body.current)) return
          closePressedSurface(event)
          window.addEventListener('pointerup', openTabUnder, { once: true })
        }}
      />
      <div className={`panel z-panel ${wide ? 'z-panel--wide' : ''} ${className}`} style={{ zIndex: z }}>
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
    </>
  )
}

/** The press that closed a panel also leads to the tab that it met. */
function openTabUnder({ clientX, clientY }: PointerEvent): void {
  document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('.z-side > button')?.click()
}
