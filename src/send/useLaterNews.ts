import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'
import { type Ending, type Flow, isUnsure } from '#app/ui/flow/flow.ts'
import { type ToastKind, toast } from '#app/ui/toast.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { pendingPollDelayMs } from '#chains/evm/pendingOutcome.ts'
import type { Done } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { recordRecent } from './recipient/recents.ts'
import type { Transfer } from './adapters/transferAdapter.ts'
import { TRANSFER_ADAPTERS } from './adapters/transferAdapters.ts'
import { sendT as t } from './texts.ts'

const NEWS_MS = 10_000

/**
 * Who leaves while nobody knows whether it arrived is told as soon as it is known. What stands in the ledger is followed
 * on home instead.
 */
export function useLaterNews(
  now: Flow<Transfer, Done>,
  wordsFor: (transfer: Transfer) => { to: string; sum: string },
): void {
  const queries = useQueryClient()
  const words = useLatestCallback(wordsFor)
  const latest = useRef(now)
  useEffect(() => {
    latest.current = now
  })
  useEffect(
    () => () => {
      const { current: flow } = latest
      if (!isUnsure(flow)) return
      const isSponsored = flow.plan.feeChoice?.mode === 'sponsored'
      if (!isSponsored && TRANSFER_ADAPTERS[flow.plan.chain.kind].hasLedger) return
      const {
        plan,
        ending: { checkStatus },
      } = flow
      if (!checkStatus) return
      void endingOf(checkStatus).then((ending) => {
        if (!ending) return
        if (ending.is === 'done') recordRecent(plan.to)
        refreshMoney(queries)
        // A sponsored revert costs no fee.
        const [key, kind] = NEWS[isSponsored && ending.is === 'reverted' ? 'unsent' : ending.is]
        toast(t(key, words(plan)), kind, NEWS_MS)
      })
    },
    [queries, words],
  )
}

const NEWS = {
  done: ['done.title', 'positive'],
  unsent: ['later.unsent', 'alert'],
  reverted: ['later.reverted', 'alert'],
} as const satisfies Record<string, readonly [string, ToastKind]>

type Known = Extract<Ending<Done>, { is: keyof typeof NEWS }>

/** Nothing when the wallet was locked meanwhile. */
async function endingOf(checkStatus: () => Promise<Ending<Done> | undefined>): Promise<Known | undefined> {
  let open = true
  const forget = onLock(() => (open = false))
  for (let looks = 0; open; looks++) {
    await pause(pendingPollDelayMs(looks))
    const ending = open ? await checkStatus().catch(() => undefined) : undefined
    if (!open || !ending || ending.is === 'unsure' || ending.is === 'partial') continue
    forget()
    return ending
  }
  forget()
  return undefined
}
