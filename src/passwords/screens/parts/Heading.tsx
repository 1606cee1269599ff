import { type ReactNode, useEffect, useRef } from 'react'

/** The title of a screen or a step. It takes the focus, so that a screen reader announces it, unless a field has. */
export function Heading({ children, text }: { children: string; text?: ReactNode }) {
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    if (!document.activeElement?.matches('input')) heading.current?.focus()
  }, [children])
  return (
    <header className="z-say-title">
      <h2 ref={heading} className="z-title" tabIndex={-1}>
        {children}
      </h2>
      {text && <p className="z-text">{text}</p>}
    </header>
  )
}
