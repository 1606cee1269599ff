import { usePartsT } from '#app/ui/partTexts.ts'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Track, type TrackStep } from '#app/ui/Track.tsx'
import type { StepProgress } from '#lib/outcome.ts'

const MARKS: Record<StepProgress['state'], TrackStep['at']> = {
  waiting: 'later',
  running: 'now',
  done: 'done',
  skipped: 'skipped',
  failed: 'failed',
  unsure: 'unsure',
}

export function JobTrack({
  job,
  receiptUrl,
}: {
  job: readonly StepProgress[]
  receiptUrl?: ((hash: string) => string | undefined) | undefined
}) {
  const t = usePartsT()
  return (
    <Track
      steps={job.map(({ label, state, hash }) => ({
        name: label,
        at: MARKS[state],
        note: (
          <>
            <span aria-hidden="true">
              {t(`step.${MARKS[state]}`)}
              {hash && ' · '}
            </span>
            {hash && <ReceiptLink hash={hash} href={receiptUrl?.(hash)} />}
          </>
        ),
      }))}
    />
  )
}
