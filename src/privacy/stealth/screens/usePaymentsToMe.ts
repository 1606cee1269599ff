import { useCallback, useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { toast } from '#app/ui/toast.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { useMailRead } from '#messaging/screens/useMailRead.ts'
import { unreadableBlocks } from '#privacy/stealth/scanStore.ts'
import { stealthBalances } from '#privacy/stealth/stealthBalances.ts'
import { syncStealth } from '#privacy/stealth/syncStealth.ts'

import { useStealthT } from './texts.ts'

/** The payments that were found, and a search for more, which starts by itself. */
export function usePaymentsToMe(mailer: Mailer) {
  const t = useStealthT()
  const read = useCallback(
    async () => ({ balances: await stealthBalances(mailer), unread: await unreadableBlocks(mailer) }),
    [mailer],
  )
  const { value, error, again } = useMailRead(read, { live: true })
  const [progress, setProgress] = useState<string>()
  const { busy: isLooking, run } = useRun()
  const look = useLatestCallback(() =>
    run(async () => {
      try {
        const found = await syncStealth(mailer, (done, total) =>
          setProgress(t('st.scan.progress', { done, total })),
        )
        if (found.length === 1) toast(t('st.scan.found.one'))
        if (found.length > 1) toast(t('st.scan.found.other', { count: found.length }))
      } catch (refusal) {
        toast(humanizeError(refusal, t('st.scan.failed')), 'alert')
      }
      setProgress(undefined)
      again()
    }),
  )
  useEffect(() => void look(), [look, mailer])
  return {
    ...value,
    error,
    again,
    look: () => void look(),
    isLooking,
    progress: progress ?? t('st.scan.looking'),
  }
}
