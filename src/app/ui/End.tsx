import type { ReactNode } from 'react'

/** The foot of a screen: its buttons, and under them at most one line. Loose space stays above it. */
export function End({ children, note }: { children: ReactNode; note?: ReactNode }) {
  return (
    <div className="z-end">
      {children}
      {note && <p className="z-note z-center">{note}</p>}
    </div>
  )
}
