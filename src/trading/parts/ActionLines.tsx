import { Notice } from '#app/ui/Notice.tsx'

import type { VenueAction } from './useVenueAction.ts'

/** What a venue's action is doing, or how it ended. */
export function ActionLines({ action: { status, said, problem, ending } }: { action: VenueAction }) {
  return (
    <div role="status">
      {status && <Notice tone="wait">{status}</Notice>}
      {said && <Notice tone="good">{said}</Notice>}
      {problem && <Notice tone={ending?.is === 'unsure' ? 'wait' : 'bad'}>{problem}</Notice>}
    </div>
  )
}
