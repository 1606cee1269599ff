import { formatClock } from '#lib/format/time.ts'

import { Icon } from './Icon.tsx'
import { usePartsT } from './partTexts.ts'

/** Under a `Total` that is old, in the place of the day's change, so that nothing moves. */
export function LastKnown({ sinceMs }: { sinceMs: number }) {
  const t = usePartsT()
  return (
    <p className="z-offline">
      <Icon name="offline" small />
      {t('lastKnown', { time: formatClock(sinceMs) })}
    </p>
  )
}
