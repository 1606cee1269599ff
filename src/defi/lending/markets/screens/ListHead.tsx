/*
 * A list's heading with its summary figures beside it.
 */
import type { ReactNode } from 'react'

export function ListHead({ children, figures }: { children: ReactNode; figures: string }) {
  return (
    <div className="z-section">
      <h2 className="z-head">{children}</h2>
      <span className="z-sub">{figures}</span>
    </div>
  )
}
