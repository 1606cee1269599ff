import { useQueryClient } from '@tanstack/react-query'

import { Button } from '#app/ui/Button.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import type { LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import { LOOP_POSITIONS } from '#defi/lending/loops/positions/useLoopPositions.ts'
import { type LoopSigner, sendPermissionCalls } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { ActionNews } from '#defi/lending/markets/screens/ActionNews.tsx'

/** Offers to withdraw the permissions that an interrupted open or close has left. */
export function LoopLeftovers({ signer, calls }: { signer: LoopSigner; calls: readonly LoopCall[] }) {
  const t = useLoopT()
  const queries = useQueryClient()
  const action = useAction<unknown>()
  const withdraw = () =>
    action.run(() =>
      sendPermissionCalls(signer, calls).finally(() =>
        queries.invalidateQueries({ queryKey: LOOP_POSITIONS }),
      ),
    )
  return (
    <>
      <Notice tone="wait" icon="warn">
        {t('pos.leftover')}
      </Notice>
      <div>
        <Button intent="ghost" busy={action.busy} disabled={action.blocked} onClick={withdraw}>
          {t('pos.revoke')}
        </Button>
      </div>
      <ActionNews action={action} />
    </>
  )
}
