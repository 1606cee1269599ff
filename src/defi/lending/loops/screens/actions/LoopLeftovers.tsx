import { useQuery, useQueryClient } from '@tanstack/react-query'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { LOOP_POSITIONS } from '#defi/lending/loops/positions/useLoopPositions.ts'
import { type LoopSigner, quoteLoopFee, sendPermissionCalls } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { homeFeeFact } from '#portfolio/homeFeeFact.ts'
import { ActionNews } from '#defi/lending/markets/screens/ActionNews.tsx'

export function LoopLeftovers({ signer, calls }: { signer: LoopSigner; calls: readonly LoopCall[] }) {
  const t = useLoopT()
  const queries = useQueryClient()
  const action = useAction<unknown>()
  const isPq = signer.pq !== undefined
  const { data: fee, error } = useQuery({
    queryKey: [...LOOP_POSITIONS, 'revocation', signer.owner, calls.map(({ data }) => data).join()],
    queryFn: () => quoteLoopFee(signer, calls),
    enabled: !action.busy,
    refetchInterval: 30_000,
    gcTime: 0,
  })
  const withdraw = () =>
    action.run(() =>
      sendPermissionCalls(signer, calls, fee?.most).finally(() =>
        queries.invalidateQueries({ queryKey: LOOP_POSITIONS }),
      ),
    )
  return (
    <>
      <Notice tone="wait" icon="warn">
        {t('pos.leftover')}
      </Notice>
      <Facts facts={homeFeeFact(fee, 'monad')} />
      <div>
        <Button
          intent="ghost"
          busy={action.busy}
          disabled={action.blocked || (isPq && !fee)}
          onClick={withdraw}
        >
          {t('pos.revoke')}
        </Button>
      </div>
      {error && <Notice tone="bad">{humanizeError(error, { gas: 'MON' })}</Notice>}
      <ActionNews action={action} />
    </>
  )
}
