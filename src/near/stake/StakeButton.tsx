import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import type { NearSigner } from '#near/sendNearCall.ts'

import { StakeFee } from './StakeFee.tsx'
import type { StakeRun } from './useStakeRun.ts'

interface StakeButtonProps {
  /** Unique in the panel. */
  id: string
  gas: bigint
  runner: StakeRun
  task: (signer: NearSigner) => Promise<NearOutcome>
  doneText: string
  disabled?: boolean
  /** As a button's own. */
  missing?: string | null | undefined
  quiet?: boolean
  children: string
}

export function StakeButton({
  id,
  gas,
  runner,
  task,
  doneText,
  disabled,
  missing,
  quiet,
  children,
}: StakeButtonProps) {
  const { action } = runner
  const isMine = runner.button === id
  const busy = isMine && action.busy
  return (
    <>
      {isMine && action.problem && (
        <Notice tone={action.ending?.is === 'unsure' ? 'wait' : 'bad'}>{action.problem}</Notice>
      )}
      <StakeFee gas={gas} />
      <ConfirmButton
        about={[doneText]}
        variant={quiet ? 'ghost' : 'primary'}
        busy={busy}
        disabled={!busy && (disabled || action.blocked)}
        missing={missing}
        onClick={() => runner.run(id, task, doneText)}
      >
        {busy ? action.status : children}
      </ConfirmButton>
    </>
  )
}
