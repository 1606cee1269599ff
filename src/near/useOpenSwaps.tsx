import { useEffect, useState } from 'react'

import type { Flow } from '#app/ui/flow/flow.ts'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { getNearTxStatus, nearExplorerTx } from '#chains/near/nearTxStatus.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { OpenPaymentsWarning } from '#send/chain/OpenPaymentsWarning.tsx'
import { useSendPanelsT } from '#send/chain/texts.ts'
import { useOpenPayments } from '#send/chain/useOpenPayments.ts'

import { tokenFigure } from './figures.ts'
import { usedAmount } from './swap/core/nearSwapRoute.ts'
import type { NearSwapPlan } from './swap/planNearSwap.ts'

/** A swap that was left before its end is shown in the next review, which then asks for a tick. */
export function useOpenSwaps({ id, nearAddress }: WalletAccount) {
  const t = useSendPanelsT()
  const open = useOpenPayments(`swap near ${id}`, async (hash) => {
    const found = await getNearTxStatus(hash, nearAddress)
    if (typeof found === 'string') return { is: found }
    // An exchange that refuses gives the input back, in a transaction that succeeds.
    const isSwapped = found.failure === undefined && usedAmount(found.value) !== 0n
    return { is: isSwapped ? 'done' : 'reverted' }
  })
  const [isAnother, setIsAnother] = useState(false)
  const hasEarlier = open.earlier.length > 0

  return {
    /** Before every review. */
    read: () => {
      setIsAnother(false)
      return open.read()
    },
    reviewed: (page: ReviewPage): ReviewPage =>
      hasEarlier
        ? {
            ...page,
            children: (
              <>
                <OpenPaymentsWarning
                  payments={open.earlier}
                  explorerUrl={nearExplorerTx}
                  agree={{ text: t('open.ack'), checked: isAnother, onChange: setIsAnother }}
                />
                {page.children}
              </>
            ),
            missing: page.missing ?? (isAnother ? undefined : t('open.missingAck')),
          }
        : page,
    /** Only the swap itself is written down: what was registered or wrapped for it is still there. */
    beforeBroadcast:
      ({ amountRaw, from }: Pick<NearSwapPlan, 'amountRaw' | 'from'>) =>
      (hash: string) =>
        new Promise<unknown>((resolve) => {
          const record = open.recording({ to: 'Rhea', sum: tokenFigure(amountRaw, from, 8) }, () => undefined)
          record({ step: 'broadcasting', hash, waitUntil: resolve })
        }),
    close: open.close,
  }
}

/** Strikes the swap of this sheet once its end is on the screen. */
export function useSwapClosed({ close }: ReturnType<typeof useOpenSwaps>, now: Flow<unknown, unknown>): void {
  const end = now.at === 'ended' ? now.ending.is : undefined
  const settle = useLatestCallback(close)
  useEffect(() => {
    if (end !== undefined && end !== 'unsure') settle(end === 'done')
  }, [end, settle])
}
