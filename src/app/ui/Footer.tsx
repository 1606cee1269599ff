import type { ReactNode } from 'react'

/** Its buttons, and under them at most one line. Loose space stays above it. */
export function Footer({
  children,
  note,
  stays = false,
}: {
  children: ReactNode
  note?: ReactNode
  /** It stays at hand while a long page moves under it. Not where something has to be read or ticked before it is pressed. */
  stays?: boolean
}) {
  return (
    <div className={`z-end ${stays ? 'z-end--stays' : ''}`}>
      {children}
      {note && <p className="z-note z-center">{note}</p>}
    </div>
  )
}
