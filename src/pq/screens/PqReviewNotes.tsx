import { parseEther } from 'viem'

import { Notice } from '#app/ui/Notice.tsx'

import { PqNewness } from './PqNewness.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { usePqT } from './texts.ts'

const HIGH_FEE_ETH = parseEther('0.003')

/** What every review of the account says before its facts. */
export function PqReviewNotes({
  view: { net, fees },
  ...newness
}: Pick<PqTaskProps, 'view' | 'understood' | 'setUnderstood'>) {
  const t = usePqT()
  const isDear = net === 'ethereum' && fees !== undefined && fees.estimate > HIGH_FEE_ETH
  return (
    <>
      {isDear && (
        <Notice tone="wait" icon="warn">
          {t('feeHigh')}
        </Notice>
      )}
      <PqNewness {...newness} />
    </>
  )
}
