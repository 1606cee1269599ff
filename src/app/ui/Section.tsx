import type { ReactNode } from 'react'

/** A named part of a screen. What stands right of the name is a sum or one small action. */
export function Section({
  title,
  aside,
  children,
}: {
  title: string
  aside?: ReactNode
  children: ReactNode
}) {
  return (
    <section>
      <div className="z-section">
        <h2 className="z-head">{title}</h2>
        {aside}
      </div>
      {children}
    </section>
  )
}
