import { useRef, type ReactNode } from 'react'
import { createPortal } from 'react-dom'

import { useUiT } from './texts.ts'
import { useFocusTrap } from './useFocusTrap.ts'
import { useModalLock } from './useModalLock.ts'

/** One question, answered in seconds. Escape, a press beside it and a swipe down close it. */
export function BottomSheet({
  children,
  onClose,
  className = '',
  label,
  z,
}: {
  children: ReactNode
  onClose: () => void
  className?: string
  label?: string
  z?: number
}) {
  const t = useUiT()
  const sheet = useRef<HTMLDivElement>(null)
  useModalLock(onClose)
  useFocusTrap(sheet)
  // At the end of the page, because a pane with a blurred background would keep it inside itself.
  return createPortal(
    <div
      className="modal-scrim z-scrim"
      data-dismiss="pointerdown"
      style={{ zIndex: z }}
      onPointerDown={(event) => {
        if (event.target === event.currentTarget) onClose()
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
