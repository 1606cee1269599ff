import type { ReactNode } from 'react'

export function Cell({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section className="z-group">
      <p className="z-note">{name}</p>
      {children}
    </section>
  )
}
