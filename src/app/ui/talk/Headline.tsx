import './posts.css'

import type { ReactNode } from 'react'

export function Headline({ href, children }: { href: string; children: ReactNode }) {
  return (
    <a className="z-headline" dir="auto" href={href} target="_blank" rel="noopener noreferrer nofollow">
      {children}
    </a>
  )
}
