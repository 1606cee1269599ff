import type { FeedMode } from '#social/screens/slots.ts'

import { SourceComposer } from './SourceComposer.tsx'
import { SourcesBar } from './SourcesBar.tsx'

/** Over the posts of those whom the person follows: the linked networks, and the place to write to them. */
export function OutsideFeeds({ mode }: { mode: FeedMode }) {
  if (mode !== 'following') return null
  return (
    <>
      <SourcesBar />
      <SourceComposer />
    </>
  )
}
