import './posts.css'

import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'

import { LinkButton } from '#app/ui/LinkButton.tsx'

const POST_TEXT_COLLAPSED = 320
/** Less than a line more isn't worth a button. */
const SLACK_PX = 24

/** A stranger's text with its line breaks, cut where it would fill the screen. Buttons and links in it are lit. */
export function FoldedText({ children, more, less }: { children: ReactNode; more: string; less: string }) {
  const text = useRef<HTMLParagraphElement>(null)
  const [tall, setTall] = useState(false)
  const [whole, setWhole] = useState(false)
  useLayoutEffect(() => {
    const element = text.current
    if (!element) return undefined
    const measure = () => setTall(element.offsetHeight > POST_TEXT_COLLAPSED + SLACK_PX)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return (
    <div className="z-folded">
      <div style={tall && !whole ? { maxHeight: POST_TEXT_COLLAPSED, overflow: 'clip' } : undefined}>
        <p
          ref={text}
          dir="auto"
          onFocus={({ target, currentTarget }) => {
            // The keyboard reached a button in the part that is cut off.
            if (
              target.getBoundingClientRect().top - currentTarget.getBoundingClientRect().top >
              POST_TEXT_COLLAPSED - SLACK_PX
            )
              setWhole(true)
          }}
        >
          {children}
        </p>
      </div>
      {tall && <LinkButton onClick={() => setWhole(!whole)}>{whole ? less : more}</LinkButton>}
    </div>
  )
}
