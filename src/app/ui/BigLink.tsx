import type { ReactNode } from 'react'

/** A `BigButton` that leads out of the app, to a page of somebody else. */
export function BigLink({
  href,
  children,
  variant = 'primary',
}: {
  href: string
  children: ReactNode
  variant?: 'primary' | 'ghost'
}) {
  const look = variant === 'primary' ? 'btn-primary z-btn--primary' : 'btn-ghost'
  return (
    <a className={`btn z-btn ${look}`} href={href} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  )
}
