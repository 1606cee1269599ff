import './slab.css'

import { type CSSProperties, type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { createPortal } from 'react-dom'

import { IconButton } from '#app/ui/IconButton.tsx'
import { useFocusTrap } from '#app/ui/useFocusTrap.ts'
import { useModalLock } from '#app/ui/useModalLock.ts'

export interface SlabProps {
  /** For screen readers. */
  label: string
  closeLabel: string
  /** How hot it burns: cool, warm, hot. */
  tone: 0 | 1 | 2
  brand: string
  serial: string
  grade: ReactNode
  gradeNote: string
  author: ReactNode
  text: string
  foot: readonly [ReactNode, ReactNode]
  onClose: () => void
}

const UPRIGHT = { x: 0, y: 0 }

/** A post as a graded card in its case, which tilts under a finger. */
export function Slab({ label, closeLabel, onClose, ...card }: SlabProps) {
  const dialog = useRef<HTMLDivElement>(null)
  const [tilt, setTilt] = useState(UPRIGHT)
  const [glare, setGlare] = useState({ left: 50, top: 20 })
  useModalLock(onClose)
  useFocusTrap(dialog)
  const follow = (event: PointerEvent<HTMLElement>) => {
    const { left, top, width, height } = event.currentTarget.getBoundingClientRect()
    const x = across(event.clientX - left, width)
    const y = across(event.clientY - top, height)
    setTilt({ x, y })
    setGlare({ left: (x + 1) * 50, top: (y + 1) * 50 })
  }
  const release = () => setTilt(UPRIGHT)
  const style = {
    '--pitch': `${(-9 * tilt.y).toFixed(2)}deg`,
    '--yaw': `${(11 * tilt.x).toFixed(2)}deg`,
    '--glare': `${glare.left.toFixed(1)}% ${glare.top.toFixed(1)}%`,
  } as CSSProperties
  return createPortal(
    <div
      ref={dialog}
      className="z-slab-room"
      role="dialog"
      aria-modal="true"
      aria-label={label}
      tabIndex={-1}
      onClick={(event) => event.target === event.currentTarget && onClose()}
    >
      <article
        className="z-slab"
        data-tone={card.tone}
        style={style}
        onPointerMove={follow}
        onPointerLeave={release}
        onPointerUp={release}
      >
        <header>
          <p>
            <b>{card.brand}</b>
            <span>{card.serial}</span>
          </p>
          <p className="z-slab__grade">
            <b>{card.grade}</b>
            <span>{card.gradeNote}</span>
          </p>
        </header>
        <div className="z-slab__window">
          <p className="z-slab__author">{card.author}</p>
          <p className="z-slab__text" dir="auto" data-size={sizeOf(card.text)}>
            {card.text}
          </p>
          <footer>
            <span>{card.foot[0]}</span>
            <span>{card.foot[1]}</span>
          </footer>
        </div>
      </article>
      <IconButton raised icon="close" label={closeLabel} onClick={onClose} />
    </div>,
    document.body,
  )
}

/** Where a pointer stands on a side, from -1 to 1. */
const across = (at: number, length: number) => Math.min(1, Math.max(-1, (2 * at) / length - 1))

function sizeOf({ length }: string): 'small' | 'mid' | 'large' {
  if (length > 220) return 'small'
  return length > 90 ? 'mid' : 'large'
}
