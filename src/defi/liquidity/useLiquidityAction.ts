import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'

import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import { activeChain } from '#chains/activeChain.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { useJustDone } from '#defi/useJustDone.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { JobDone } from '#lib/runJob.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import type { LiquidityOutcome, Provider } from './liquiditySteps.ts'

type Done = JobDone<WithReceipt>

export interface LiquidityAction {
  readonly account: WalletAccount
  readonly action: Action<Done>
  readonly justDone: boolean
  /** Also while the screen still shows the figures from before the last action. */
  readonly blocked: boolean
  readonly start: (
    act: (provider: Provider) => Promise<LiquidityOutcome>,
    then?: (done: Done) => void,
  ) => void
}

/** The one action at a time of a liquidity panel. Whatever its end, the query `families` (a stable list) are read anew. */
export function useLiquidityAction(account: WalletAccount, families: readonly string[]): LiquidityAction {
  const queries = useQueryClient()
  const afterwards = useRef<(done: Done) => void>(undefined)
  const { justDone, tellDone } = useJustDone()
  const action = useAction<Done>({
    onDone: (done) => {
      tellDone()
      afterwards.current?.(done)
    },
  })
  const { ending } = action
  const [readAfter, setReadAfter] = useState(ending)
  useEffect(() => {
    if (!ending) return
    if (ending.is !== 'unsent') refreshMoney(queries)
    const reads = families.map((family) => queries.invalidateQueries({ queryKey: [family] }))
    void Promise.allSettled(reads).then(() => setReadAfter(ending))
  }, [ending, queries, families])

  const blocked = action.blocked || (ending?.is === 'done' && readAfter !== ending)
  const start: LiquidityAction['start'] = (act, then) => {
    if (blocked) return
    afterwards.current = then
    action.run((onProgress) => act({ chain: activeChain(LIQUIDITY_CHAIN), account, keyring, onProgress }))
  }
  return { account, action, justDone, blocked, start }
}
