import type { ReactNode } from 'react'

/** What only some want to know, folded under its title. */
export function More({ title, children }: { title: string; children: ReactNode }) {
  return (
    <details className="z-more">
      <summary>{title}</summary>
      {children}
    </details>
  )
}
