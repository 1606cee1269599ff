import { Notice } from '#app/ui/Notice.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { transactionPage } from '#chains/transactionPage.ts'
import { KURU2_CHAIN } from '#portfolio/kuru/core/kuru2Markets.ts'
import { kuruT } from '#trading/kuru/texts.ts'
import { ActionLines } from '#trading/parts/ActionLines.tsx'

import type { KuruDesk } from './useKuruDesk.ts'

export function DeskLines({ desk: { action, earlier } }: { desk: KuruDesk }) {
  const { ending } = action
  const isToldAbove = ending?.is === 'unsure' && earlier !== undefined && ending.hash === earlier.hash
  return (
    <>
      {earlier && (
        <Notice tone="wait">
          {kuruT('earlierOpen')}{' '}
          <ReceiptLink hash={earlier.hash} href={transactionPage(KURU2_CHAIN, earlier.hash)} />
        </Notice>
      )}
      <ActionLines action={isToldAbove ? { ...action, problem: undefined } : action} />
    </>
  )
}
