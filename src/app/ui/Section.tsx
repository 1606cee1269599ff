import type { ReactNode } from 'react'

/** A named part of a screen. What stands right of the name is a sum or one small action. */
export function Section({
  id,
  title,
  aside,
  children,
}: {
  /** For a link that leads to the name. */
  id?: string
  title: string
  aside?: ReactNode
  children: ReactNode
}) {
  return (
    <section>
      <div className="z-section">
        <h2 id={id} className="z-head" tabIndex={id ? -1 : undefined}>
          {title}
        </h2>
        {aside}
      </div>
      {children}
    </section>
  )
}
