import './talk.css'

import type { ReactNode } from 'react'

import { Notice } from '#app/ui/Notice.tsx'

/** The agent's words. While they stream, dots stand for the rest, and screen readers wait for the whole. */
export function Answer({
  text,
  streaming = false,
  lookedUp,
  children,
}: {
  text: ReactNode
  streaming?: boolean
  /** The look-ups that the answer used. */
  lookedUp?: string | undefined
  /** Its `ProposalCard`. */
  children?: ReactNode
}) {
  return (
    <div className="z-answer" aria-busy={streaming}>
      <p dir="auto">{text}</p>
      {lookedUp && <Notice icon="search">{lookedUp}</Notice>}
      {children}
    </div>
  )
}
