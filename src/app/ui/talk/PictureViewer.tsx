import './media.css'

import { useRef, useState } from 'react'
import { createPortal } from 'react-dom'

import { Icon } from '#app/ui/Icon.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { OutsideImage } from '#app/ui/OutsideImage.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { useFocusTrap } from '#app/ui/useFocusTrap.ts'
import { useModalLock } from '#app/ui/useModalLock.ts'

import { useTalkPartsT } from './texts.ts'

export interface Picture {
  url: string
  alt: string
}

/** Pictures over the whole screen, one at a time. Arrow keys turn them; Escape and a press anywhere close it. */
export function PictureViewer({
  label,
  pictures,
  first = 0,
  onClose,
}: {
  label: string
  pictures: readonly Picture[]
  first?: number
  onClose: () => void
}) {
  const t = useTalkPartsT()
  const viewer = useRef<HTMLDivElement>(null)
  const [at, setAt] = useState(first)
  useModalLock(onClose)
  useFocusTrap(viewer)
  const count = pictures.length
  const picture = pictures[at]
  const place = t('pictureOf', { at: at + 1, count })
  const turn = (step: number) => setAt((at + step + count) % count)
  return createPortal(
    <div
      ref={viewer}
      className="panel z-viewer"
      role="dialog"
      aria-modal="true"
      aria-label={label}
      tabIndex={-1}
      onClick={({ target }) => {
        if (target instanceof Element && !target.closest('button')) onClose()
      }}
      onKeyDown={({ key }) => {
        if (key === 'ArrowRight') turn(1)
        if (key === 'ArrowLeft') turn(-1)
      }}
    >
      <PanelBar onClose={onClose} />
      <div className="z-viewer__picture">
        <Icon name="image" />
        <OutsideImage key={at} url={picture?.url} alt={picture?.alt ?? ''} />
      </div>
      {count > 1 && (
        <footer>
          <IconButton raised icon="back" label={t('previous')} onClick={() => turn(-1)} />
          <p className="z-note" role="status">
            {place}
          </p>
          <IconButton raised icon="go" label={t('next')} onClick={() => turn(1)} />
        </footer>
      )}
    </div>,
    document.body,
  )
}
