import './posts.css'

import type { ReactNode } from 'react'

/** A list of posts. What stands above it on a phone stands beside it where there is room, and stays in sight. */
export function FeedColumns({ beside, children }: { beside: ReactNode; children: ReactNode }) {
  return (
    <div className="z-feed-room">
      <div className="z-feed">
        <div className="z-posts">{beside}</div>
        <div className="z-posts">{children}</div>
      </div>
    </div>
  )
}
