import { useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'

import { useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { AgentOwner } from '#orders/autopilot/session/agentKeys.ts'
import type { Ended } from '#orders/autopilot/vault/whenLanded.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

type Control = 'fund' | 'arm' | 'refill' | 'sweep' | 'revoke' | 'returnGas' | 'legacy'

/** They end what the agent may do, or bring money back: nothing that may still land holds them up. */
const WAYS_OUT: readonly Control[] = ['sweep', 'revoke', 'returnGas', 'legacy']

export type VaultAction = ReturnType<typeof useVaultAction>

/** The one operation at a time that the vault's buttons share. */
export function useVaultAction(account: WalletAccount) {
  const queries = useQueryClient()
  const [pressed, setPressed] = useState<Control>()
  const announce = useRef<(result: never) => void>(undefined)
  const action = useAction<unknown>({
    isRecorded: true,
    onDone: (result) => {
      announce.current?.(result as never)
      refreshMoney(queries)
    },
  })

  /** `said` gives the sentence for its success. */
  function button<Result>(
    control: Control,
    work: (owner: AgentOwner) => Promise<Ended<Result>>,
    said: (result: Result) => string,
  ) {
    const { ending } = action
    // What has landed of a half-finished job isn't done again.
    const isHalf = pressed === control && ending?.is === 'partial' && !ending.canStartOver
    const start = () =>
      action.run((onProgress) => {
        setPressed(control)
        announce.current = (result: Result) => toast(said(result), 'positive')
        // Busy until the status is new: the button of the old one could be pressed again.
        return work({ account, keyring, onProgress }).finally(() =>
          queries.invalidateQueries({ queryKey: ['agent-vault', account.id] }),
        )
      })
    const busy = action.busy && pressed === control
    const isHeld = action.blocked || (ending?.is === 'unsure' && !WAYS_OUT.includes(control))
    return { onClick: (isHalf && action.resume) || start, disabled: isHeld && !busy, busy }
  }
  return { ...action, button, pressed }
}
