import { useEffect, useState } from 'react'

import { hasKovraProfile } from '#app/session/platform/hasKovraProfile.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { appKeys } from '#config/storageKeys/app.ts'
import { sendKeys } from '#config/storageKeys/send.ts'
import { asRecord } from '#lib/asValue.ts'
import { kvStore } from '#lib/kvStore.ts'
import { readLocalList } from '#lib/localList.ts'

import { useRevealT } from './texts.ts'

/** Before this device's wallet goes: what its recovery phrase doesn't bring back. A locked wallet doesn't tell of its accounts. */
export function WhatElseGoes() {
  const t = useRevealT()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const [stored, setStored] = useState<Stored>()
  useEffect(() => void lookAtStorage().then(setStored), [])
  const phrases = new Set(accounts.flatMap(({ kind, walletId }) => (kind === 'hd' ? [walletId] : []))).size
  return (
    <>
      {phrases > 1 && <Notice tone="bad">{t('wipe.phrases', { count: phrases })}</Notice>}
      {accounts.some(({ kind }) => kind !== 'hd') && <Notice tone="bad">{t('wipe.imported')}</Notice>}
      {stored?.hasLinks && <Notice tone="bad">{t('wipe.links')}</Notice>}
      {stored?.hasPasswords && (
        <Notice tone="wait" icon="key">
          {t('wipe.kovra')}
        </Notice>
      )}
      {stored?.hasRecords && <Notice tone="wait">{t('wipe.records')}</Notice>}
    </>
  )
}

interface Stored {
  hasPasswords: boolean
  /** Contacts or messages. */
  hasRecords: boolean
  /** Pay links that may still hold money. */
  hasLinks: boolean
}

async function lookAtStorage(): Promise<Stored> {
  const all = (beginning: string) => kvStore.all(beginning).catch(() => [])
  const [hasPasswords, messages, links] = await Promise.all([
    hasKovraProfile(kvStore),
    all(appKeys.accountStore),
    all(sendKeys.payLinks),
  ])
  return {
    hasPasswords,
    hasRecords: messages.length > 0 || readLocalList(appKeys.addressBook).length > 0,
    hasLinks: links.flat().some((link) => ['pending', 'open'].includes(String(asRecord(link)['status']))),
  }
}
