import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Say } from '#app/ui/Say.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { useRevealT } from './texts.ts'
import { TypedWipe } from './TypedWipe.tsx'

export function WipePage({ onClose }: { onClose: () => void }) {
  const t = useRevealT()
  const { accounts, wipe } = useWalletStore()
  const [error, setError] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onSuccess: onClose,
    onError: (thrown) => setError(humanizeError(thrown)),
  })
  return (
    <>
      <Say tone="bad">{t('wipe.warn')}</Say>
      {accounts.some(({ kind }) => kind !== 'hd') && <Say tone="bad">{t('wipe.imported')}</Say>}
      {error && <Say tone="bad">{error}</Say>}
      <TypedWipe busy={busy} onConfirm={() => void run(wipe)}>
        {t(busy ? 'wipe.removing' : 'wipe.button')}
      </TypedWipe>
    </>
  )
}
