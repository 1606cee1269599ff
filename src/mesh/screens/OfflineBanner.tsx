/*
 * Shows the notice for sending offline, with the age of the snapshot it works from.
 */
import { useState } from 'react'

import { ageText } from '#app/i18n/ageText.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { meshDict } from '#mesh/texts.ts'

export function OfflineBanner({ snapshotAt }: { snapshotAt: number }) {
  const t = meshDict.useT()
  // Taken once when the banner mounts, so the age stays still across later renders.
  const [nowMs] = useState(Date.now)
  return (
    <Notice tone="wait" icon="offline">
      {joinSentences(t('send.offlineBanner'), t('send.snapshotAge', { age: ageText(nowMs - snapshotAt) }))}
    </Notice>
  )
}
