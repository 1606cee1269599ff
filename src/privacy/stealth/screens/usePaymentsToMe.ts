import { useCallback, useEffect, useState } from 'react'

import { toast } from '#app/ui/toast.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { useMailRead } from '#messaging/screens/useMailRead.ts'
import { unreadableBlocks } from '#privacy/stealth/scanStore.ts'
import { stealthBalances } from '#privacy/stealth/stealthBalances.ts'
import { syncStealth } from '#privacy/stealth/syncStealth.ts'

import { useStealthT } from './texts.ts'

/** Only after a "whole" one nothing found means that nothing arrived. */
type SearchState = 'running' | 'failed' | 'partial' | 'whole'

/** The payments that were found, and a search for more, which starts by itself. */
export function usePaymentsToMe(mailer: Mailer, search = syncStealth) {
  const t = useStealthT()
  const read = useCallback(
    async () => ({ balances: await stealthBalances(mailer), unread: await unreadableBlocks(mailer) }),
    [mailer],
  )
  const { value, error, again } = useMailRead(read, { live: true })
  const [reached, setReached] = useState<{ done: number; total: number }>()
  const [hasFailed, setHasFailed] = useState(false)
  const { busy: isLooking, run } = useRun()
  const look = useLatestCallback(() =>
    run(async () => {
      setHasFailed(false)
      try {
        const found = await search(mailer, (done, total) => setReached({ done, total }))
        if (found.length === 1) toast(t('st.scan.found.one'))
        if (found.length > 1) toast(t('st.scan.found.other', { count: found.length }))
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
    ...value,
    error,
    again,
    look: () => void look(),
    state,
    /** How far the searches have come through everybody's payments. */
    reached,
  }
}
