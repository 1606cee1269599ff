/*
 * Puts a small heading above a settings control and, where a note is given, a paragraph below it.
 */
import type { ReactNode } from 'react'

export function StudioField({
  label,
  note,
  children,
}: {
  label: string
  note?: ReactNode
  children: ReactNode
}) {
  return (
    <div className="z-field">
      <h3 className="z-note">{label}</h3>
      {children}
      {note && <p className="z-note">{note}</p>}
    </div>
  )
}
