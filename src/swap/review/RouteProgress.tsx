import { localizeLegLabel } from '#app/i18n/localizeTransactionText.ts'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Track, type TrackStep } from '#app/ui/Track.tsx'
import { type RouteLeg, type RouteRun, isFeeLeg } from '#swap/core/routeRun.ts'

import { useReviewT } from './texts.ts'

const MARKS: Record<RouteLeg['status'], TrackStep['at']> = {
  pending: 'later',
  signing: 'now',
  broadcasting: 'now',
  confirming: 'now',
  done: 'done',
  error: 'failed',
  skipped: 'skipped',
}

export function RouteProgress({ route }: { route: Pick<RouteRun, 'legs'> | undefined }) {
  const t = useReviewT()
  const steps = (route?.legs ?? []).map((leg): TrackStep => {
    const { label, status, hash, explorer, note, error, unconfirmed } = leg
    const skipped = isFeeLeg(leg) ? 'notCharged' : 'replaced'
    return {
      name: localizeLegLabel(label),
      at: unconfirmed ? 'unsure' : MARKS[status],
      note: (
        <>
          {t(`progress.status.${unconfirmed ? 'unconfirmed' : status === 'skipped' ? skipped : status}`)}
          {hash && ' · '}
          {hash && <ReceiptLink hash={hash} href={explorer} />}
          {note && <br />}
          {note}
          {error && !unconfirmed && (
            <span className={status === 'error' ? 'z-bad' : undefined}>
              <br />
              {error}
            </span>
          )}
        </>
      ),
    }
  })
  return <Track steps={steps.length > 0 ? steps : [{ name: t('progress.preparing'), at: 'now' }]} />
}
