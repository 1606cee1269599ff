import './offers.css'

import type { ReactNode } from 'react'

/** What is on offer of a post: a `PostOffer`, or `PostAction`s that begin one, side by side. No room while it is empty. */
export const PostOffers = ({ children }: { children: ReactNode }) => (
  <div className="z-offers">{children}</div>
)
