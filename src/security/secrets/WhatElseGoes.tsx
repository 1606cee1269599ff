import { useEffect, useState } from 'react'

import { hasKovraProfile } from '#app/session/platform/hasKovraProfile.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { kvStore } from '#lib/kvStore.ts'

import { useRevealT } from './texts.ts'

/** Before this device's wallet goes: what its recovery phrase doesn't bring back. A locked wallet tells only of passwords. */
export function WhatElseGoes() {
  const t = useRevealT()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const [hasPasswords, setHasPasswords] = useState(false)
  useEffect(() => void hasKovraProfile(kvStore).then(setHasPasswords), [])
  const phrases = new Set(accounts.flatMap(({ kind, walletId }) => (kind === 'hd' ? [walletId] : []))).size
  return (
    <>
      {phrases > 1 && <Notice tone="bad">{t('wipe.phrases', { count: phrases })}</Notice>}
      {accounts.some(({ kind }) => kind !== 'hd') && <Notice tone="bad">{t('wipe.imported')}</Notice>}
      {hasPasswords && (
        <Notice tone="wait" icon="key">
          {t('wipe.kovra')}
        </Notice>
      )}
    </>
  )
}
