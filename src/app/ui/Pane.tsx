import type { ReactNode } from 'react'

/** A raised surface that holds things of one kind. A pane never holds a pane. */
export function Pane({ children, className = '' }: { children: ReactNode; className?: string }) {
  return <div className={`z-pane z-pane--pad z-group ${className}`}>{children}</div>
}
