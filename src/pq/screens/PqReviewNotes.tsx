import { Notice } from '#app/ui/Notice.tsx'
import type { PqFee } from '#pq/core/pqGas.ts'
import { usePqT } from '#pq/texts.ts'

import { PqNewness } from './PqNewness.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { isPqFeeHigh } from './usePqNotes.tsx'

export function PqReviewNotes({
  view: { net },
  fee,
  ...newness
}: Pick<PqTaskProps, 'view' | 'understood' | 'setUnderstood'> & { fee: PqFee }) {
  const t = usePqT()
  return (
    <>
      {isPqFeeHigh(net, fee) && (
        <Notice tone="wait" icon="warn">
          {t('feeHigh')}
        </Notice>
      )}
      <PqNewness {...newness} />
    </>
  )
}
