import { useRef, type ReactNode } from 'react'
import { createPortal } from 'react-dom'

import { holdsWriting } from './isWritten.ts'
import { PanelBar } from './PanelBar.tsx'
import { useUiT } from './texts.ts'
import { useFocusTrap } from './useFocusTrap.ts'
import { closePressedSurface, useModalLock } from './useModalLock.ts'

/**
 * One question, answered in seconds. Escape, a press beside it and a swipe down close it while nothing is written in
 * it.
 */
export function BottomSheet({
  children,
  onClose,
  className = '',
  title,
  note,
  label = title,
  z,
  keepsStep = false,
}: {
  children: ReactNode
  onClose: () => void
  className?: string
  /** Gives the sheet a bar with "Close", which stays in sight while the rest scrolls. */
  title?: string | undefined
  note?: ReactNode
  label?: string | undefined
  z?: number
  /** Its caller makes the step in the browser's history that closes it. */
  keepsStep?: boolean
}) {
  const t = useUiT()
  const sheet = useRef<HTMLDivElement>(null)
  useModalLock(onClose, !keepsStep)
  useFocusTrap(sheet)
  // At the end of the page, because a pane with a blurred background would keep it inside itself.
  return createPortal(
    <div
      className="modal-scrim z-scrim"
      data-dismiss="pointerdown"
      style={{ zIndex: z }}
      onPointerDown={(event) => {
        if (event.target === event.currentTarget && !holdsWriting(sheet.current)) closePressedSurface(event)
      }}
    >
      <div
        ref={sheet}
        className={`z-sheet ${className}`}
        role="dialog"
        aria-modal="true"
        aria-label={label ?? t('ui.sheetLabel')}
        tabIndex={-1}
      >
        <i className="z-grab" aria-hidden="true" />
        {title && <PanelBar title={title} note={note} small onClose={onClose} />}
        {children}
        {/* Nobody sees it, but a screen reader on a phone has neither Escape nor a swipe. */}
        <button className="z-chip z-unseen" type="button" onClick={onClose}>
          {t('ui.dismiss')}
        </button>
      </div>
    </div>,
    document.body,
  )
}
