import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { useAction } from '#app/ui/flow/useAction.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Done } from '#lib/outcome.ts'
import type { NearSigner } from '#near/sendNearCall.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

export type StakeRun = ReturnType<typeof useStakeRun>

/** One transaction at a time for the whole panel: while one may have landed, neither tab sends another. */
export function useStakeRun(account: WalletAccount) {
  const queries = useQueryClient()
  const [last, setLast] = useState({ button: '', doneText: '' })
  const action = useAction<Done>({ onDone: () => refreshMoney(queries) })
  const { ending } = action
  // Also after a refusal: what an instant unstake must bring rests on the fee that was read before.
  useEffect(() => {
    if (!ending) return
    for (const read of ['near-metapool', 'near-my-stakes'])
      void queries.invalidateQueries({ queryKey: [read] })
  }, [ending, queries])
  /** `button` names the control that shows the progress. */
  const run = (button: string, task: (signer: NearSigner) => Promise<NearOutcome>, doneText: string) => {
    if (action.blocked) return
    setLast({ button, doneText })
    action.run((onProgress) => task({ account, keyring, onProgress }))
  }
  return { ...last, action, run }
}
