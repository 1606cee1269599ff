import { useState } from 'react'

import { useAction } from '#app/ui/flow/useAction.ts'
import { activeChain } from '#chains/activeChain.ts'
import { EXIT_CHAIN } from '#defi/staking/core/exits.ts'
import { useReadAfter } from '#defi/useReadAfter.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { JobDone, JobOutcome } from '#lib/runJob.ts'

import type { Exiter } from './exitCalls.ts'

export type ExitButtonId = 'main' | 'shMON' | 'aprMON' | 'gMON' | 'WMON'
export type ExitTask = (exiter: Exiter) => Promise<JobOutcome>
export type ExitRun = ReturnType<typeof useExitRun>

/** One transaction at a time for all buttons of the panel. `button` is the one that was pressed last. */
export function useExitRun(account: WalletAccount, onDone: (button: ExitButtonId) => void) {
  const [button, setButton] = useState<ExitButtonId>('main')
  const action = useAction<JobDone>({ onDone: () => onDone(button) })
  useReadAfter(action, 'stake-exits')
  const run = (pressed: ExitButtonId, task: ExitTask) => {
    if (action.blocked) return
    setButton(pressed)
    action.run((onProgress) => task({ chain: activeChain(EXIT_CHAIN), account, keyring, onProgress }))
  }
  return { account, action, button, run }
}
