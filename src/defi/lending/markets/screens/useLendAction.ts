import { useQueryClient } from '@tanstack/react-query'
import { createContext, useEffect, useId, useState, use } from 'react'

import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import type { Lender, LendOutcome } from '#defi/lending/markets/sendLendTx.ts'
import { useJustDone } from '#defi/useJustDone.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { LEND_QUERIES } from './useLendQuery.ts'

export type LendAct = (lender: Lender) => Promise<LendOutcome>

interface LendAction {
  readonly account: WalletAccount
  readonly action: Action<unknown>
  readonly justDone: boolean
  /** The control that started it, as long as that is on the screen. */
  readonly starter: string | undefined
  readonly start: (control: string, act: LendAct) => void
  readonly leave: (control: string) => void
}

export const LendActionContext = createContext<LendAction | undefined>(undefined)

/** The one action at a time of a lending screen. */
export function useLendAction(account: WalletAccount): LendAction {
  const queries = useQueryClient()
  const [starter, setStarter] = useState<string>()
  const { justDone, tellDone } = useJustDone()
  const action = useAction<unknown>({ onDone: tellDone })
  const { ending } = action
  // Also after "unsent": the reason may be a position that has changed, or an earlier transaction that landed.
  useEffect(() => {
    if (!ending) return
    void queries.invalidateQueries({ queryKey: [LEND_QUERIES] })
    if (ending.is !== 'unsent') refreshMoney(queries)
  }, [ending, queries])

  const start: LendAction['start'] = (control, act) => {
    if (action.blocked) return
    setStarter(control)
    // Without the reset, any button would resume an earlier job that ended halfway.
    action.reset()
    action.run((onProgress) => act({ chain: lendChain(), account, keyring, onProgress }))
  }
  const leave = useLatestCallback((control: string) => {
    if (control !== starter) return
    setStarter(undefined)
    action.reset()
  })
  return { account, action, justDone, starter, start, leave }
}

/** For a field or button of the screen. `own` is the action, if this control started it. */
export function useLendControl() {
  const shared = use(LendActionContext)
  if (!shared) throw new Error('A lending control needs a LendScreen around it')
  const { account, action, starter, start, leave } = shared
  const id = useId()
  useEffect(() => () => leave(id), [id, leave])
  return {
    account,
    blocked: action.blocked,
    own: starter === id ? action : undefined,
    start: (act: LendAct) => start(id, act),
  }
}
