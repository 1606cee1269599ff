import { useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { hasKovraProfile } from '#app/session/platform/hasKovraProfile.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { kvStore } from '#lib/kvStore.ts'

import { useRevealT } from './texts.ts'
import { TypedWipe } from './TypedWipe.tsx'

export function WipePage({ onClose }: { onClose: () => void }) {
  const t = useRevealT()
  const { accounts, wipe } = useWalletStore()
  const [error, setError] = useState<string>()
  const [hasPasswords, setHasPasswords] = useState(false)
  useEffect(() => void hasKovraProfile(kvStore).then(setHasPasswords), [])
  const phrases = new Set(accounts.flatMap(({ kind, walletId }) => (kind === 'hd' ? [walletId] : []))).size
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onSuccess: onClose,
    onError: (thrown) => setError(humanizeError(thrown)),
  })
  return (
    <>
      <Notice tone="bad">{t('wipe.warn')}</Notice>
      {phrases > 1 && <Notice tone="bad">{t('wipe.phrases', { count: phrases })}</Notice>}
      {accounts.some(({ kind }) => kind !== 'hd') && <Notice tone="bad">{t('wipe.imported')}</Notice>}
      {hasPasswords && (
        <Notice tone="wait" icon="key">
          {t('wipe.kovra')}
        </Notice>
      )}
      {error && <Notice tone="bad">{error}</Notice>}
      <TypedWipe busy={busy} onConfirm={() => void run(wipe)}>
        {t(busy ? 'wipe.removing' : 'wipe.button')}
      </TypedWipe>
    </>
  )
}
