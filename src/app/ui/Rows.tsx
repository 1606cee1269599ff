import type { ReactNode } from 'react'

/** The pane around `Row`s. */
export function Rows({ children, label }: { children: ReactNode; label?: string }) {
  return (
    <div className="z-pane z-rows" role={label ? 'group' : undefined} aria-label={label}>
      {children}
    </div>
  )
}
