import { parseEther } from 'viem'

import { Notice } from '#app/ui/Notice.tsx'
import type { PqFee } from '#pq/core/pqGas.ts'
import { usePqT } from '#pq/texts.ts'

import { PqNewness } from './PqNewness.tsx'
import type { PqTaskProps } from './PqTask.ts'

const HIGH_FEE_ETH = parseEther('0.003')

/** What every review of the account says before its facts. */
export function PqReviewNotes({
  view: { net },
  fee,
  ...newness
}: Pick<PqTaskProps, 'view' | 'understood' | 'setUnderstood'> & { fee: PqFee }) {
  const t = usePqT()
  const isDear = net === 'ethereum' && fee.about > HIGH_FEE_ETH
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
