import './posts.css'

import type { ReactNode } from 'react'

/** An edition or a market inside a post: a line between two hairlines with its button, never a card in the card. */
export function PostOffer({
  title,
  note,
  children,
}: {
  title: ReactNode
  note?: ReactNode
  children?: ReactNode
}) {
  return (
    <div className="z-post__offer">
      <p className="z-note">
        <b>{title}</b>
        {note}
      </p>
      {children}
    </div>
  )
}
