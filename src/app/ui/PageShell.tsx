import { type ReactNode, useEffect, useRef } from 'react'

import { holdKeyboardPlace } from './holdKeyboardPlace.ts'

/**
 * The column that a whole screen stands in. It widens on large screens, except with `centered` or `narrow`.
 * A screen's way on goes into `End`, which keeps it low.
 */
export function PageShell({
  children,
  centered = false,
  narrow = false,
}: {
  children: ReactNode
  centered?: boolean
  narrow?: boolean
}) {
  const page = useRef<HTMLElement>(null)
  useEffect(() => (page.current ? holdKeyboardPlace(page.current) : undefined), [])
  return (
    <main
      ref={page}
      className={`z-page ${centered ? 'z-page--centered' : ''} ${narrow ? 'z-page--narrow' : ''}`}
    >
      {children}
    </main>
  )
}
