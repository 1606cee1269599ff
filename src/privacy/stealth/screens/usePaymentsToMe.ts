import { useCallback, useEffect, useState } from 'react'

import { toast } from '#app/ui/toast.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { useMailRead } from '#messaging/screens/useMailRead.ts'
import { lookAtPayments } from '#privacy/stealth/lookAtPayments.ts'
import { unreadableBlocks } from '#privacy/stealth/scanStore.ts'
import {
  type StealthBalance,
  byMoney,
  isEmpty,
  readStealthBalance,
} from '#privacy/stealth/stealthBalances.ts'
import { searchFromStart, syncStealth } from '#privacy/stealth/syncStealth.ts'

import { useStealthT } from './texts.ts'

/** Only a "whole" search without results means that nothing has arrived. */
type SearchState = 'running' | 'failed' | 'partial' | 'whole'

/** The payments that were found, and a search for more, which starts by itself. */
export function usePaymentsToMe(mailer: Mailer, search = syncStealth) {
  const t = useStealthT()
  const [soFar, setSoFar] = useState<readonly StealthBalance[]>()
  const read = useCallback(
    async () => ({
      balances: (await lookAtPayments(mailer, setSoFar)).balances,
      unread: await unreadableBlocks(mailer),
    }),
    [mailer],
  )
  const { value, error, again } = useMailRead(read, { live: true })
  const [reached, setReached] = useState<{ done: number; total: number }>()
  const [hasFailed, setHasFailed] = useState(false)
  const { busy: isLooking, run } = useRun()
  const look = useLatestCallback((isAnew = false) =>
    run(async () => {
      setHasFailed(false)
      try {
        if (isAnew) await searchFromStart(mailer)
        const found = await search(mailer, (done, total) => setReached({ done, total }))
        // Anybody can announce one, so only money counts.
        const arrived = (await Promise.all(found.map(readStealthBalance))).filter((one) => !isEmpty(one))
        if (arrived.length === 1) toast(t('st.scan.found.one'))
        if (arrived.length > 1) toast(t('st.scan.found.other', { count: arrived.length }))
      } catch {
        setHasFailed(true)
      }
      again()
    }),
  )
  useEffect(() => void look(), [look, mailer])
  const isPartial = (reached !== undefined && reached.done < reached.total) || Boolean(value?.unread)
  const state: SearchState = isLooking ? 'running' : hasFailed ? 'failed' : isPartial ? 'partial' : 'whole'
  return {
    /** Those with money first; undefined until the first are read. */
    balances: (value?.balances ?? soFar)?.toSorted(byMoney),
    isReading: !value,
    unread: value?.unread ?? 0,
    error,
    again,
    look: () => void look(),
    lookFromStart: () => void look(true),
    state,
    /** How far the searches have come through everybody's payments. */
    reached,
  }
}
