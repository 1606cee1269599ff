import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'
import { endingOf } from '#app/ui/flow/endingOf.ts'
import { type Ending, type Flow, isUnsure } from '#app/ui/flow/flow.ts'
import { type ToastKind, toast } from '#app/ui/toast.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { pendingPollDelayMs } from '#chains/evm/pendingOutcome.ts'
import type { Done, Outcome } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { recordRecent } from './recipient/recents.ts'
import type { Transfer } from './adapters/transferAdapter.ts'
import { TRANSFER_ADAPTERS } from './adapters/transferAdapters.ts'
import { sendT as t } from './texts.ts'

const NEWS_MS = 10_000

/**
 * Who leaves while nobody knows whether it arrived is told as soon as it is known. What stands in the ledger is followed
 * on home instead. Answers with the function that is handed each payment as it starts.
 */
export function useLaterNews(
  now: Flow<Transfer, Done>,
  wordsFor: (transfer: Transfer) => { to: string; sum: string },
): (sending: Promise<Outcome>) => void {
  const queries = useQueryClient()
  const words = useLatestCallback(wordsFor)
  const latest = useRef(now)
  const running = useRef<Promise<Outcome>>(undefined)
  useEffect(() => {
    latest.current = now
  })
  useEffect(() => {
    // From the start, since a lock is one of the things that close the sheet.
    let isLocked = false
    const forget = onLock(() => (isLocked = true))
    const tell = async (flow: Flow<Transfer, Done>, sending: Promise<Outcome> | undefined) => {
      if (flow.at !== 'working' && !isUnsure(flow)) return
      const { plan } = flow
      const isSponsored = plan.feeChoice?.mode === 'sponsored'
      if (!isSponsored && TRANSFER_ADAPTERS[plan.chain.kind].hasLedger) return
      const first = flow.at === 'ended' ? flow.ending : sending && endingOf<Done>(await sending, {})
      const ending = await whenKnown(first, () => isLocked)
      if (!ending) return
      if (ending.is === 'done') recordRecent(plan.to)
      refreshMoney(queries)
      // A sponsored revert costs no fee.
      const [key, kind] = NEWS[isSponsored && ending.is === 'reverted' ? 'unsent' : ending.is]
      toast(t(key, words(plan)), kind, NEWS_MS)
    }
    return () => void tell(latest.current, running.current).finally(forget)
  }, [queries, words])
  return (sending) => {
    running.current = sending
  }
}

const NEWS = {
  done: ['done.title', 'positive'],
  unsent: ['later.unsent', 'alert'],
  reverted: ['later.reverted', 'alert'],
} as const satisfies Record<string, readonly [string, ToastKind]>

type Known = Extract<Ending<Done>, { is: keyof typeof NEWS }>

/** Nothing when the wallet was locked meanwhile. */
async function whenKnown(
  first: Ending<Done> | undefined,
  isLocked: () => boolean,
): Promise<Known | undefined> {
  const checkStatus = first?.is === 'unsure' ? first.checkStatus : undefined
  for (let ending = first, looks = 0; !isLocked(); looks++) {
    if (ending && ending.is in NEWS) return ending as Known
    if (!checkStatus) break
    await pause(pendingPollDelayMs(looks))
    if (!isLocked()) ending = await checkStatus().catch(() => undefined)
  }
  return undefined
}
