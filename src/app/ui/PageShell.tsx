import type { ReactNode } from 'react'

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
  return (
    <main className={`z-page ${centered ? 'z-page--centered' : ''} ${narrow ? 'z-page--narrow' : ''}`}>
      {children}
    </main>
  )
}
