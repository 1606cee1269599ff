import { createElement, useRef, useState } from 'react'

import { useSlot } from '#app/navigation/useSlot.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { TypedWipe } from '#security/secrets/TypedWipe.tsx'

import { useBackupT } from './texts.ts'
import { useRestoreBackup } from './useRestoreBackup.ts'

export function RestorePage() {
  const t = useBackupT()
  const whatElseGoes = useSlot('WhatElseGoes')
  const chooser = useRef<HTMLInputElement>(null)
  const { backup, error, busy, choose, open, replace } = useRestoreBackup()
  const [password, setPassword] = useState('')
  return (
    <>
      <p className="z-text">{t('restore.intro')}</p>
      <BigButton variant="ghost" icon="file" onClick={() => chooser.current?.click()}>
        {backup?.name ?? t('restore.choose')}
      </BigButton>
      <input
        ref={chooser}
        type="file"
        accept="application/json"
        aria-label={t('restore.choose')}
        hidden
        onChange={({ target }) => {
          const file = target.files?.[0]
          // The same file can be chosen again.
          target.value = ''
          if (file) choose(file)
        }}
      />
      {backup && !('address' in backup) && (
        <>
          <PasswordField
            autoFocus
            label={t('restore.password')}
            value={password}
            onChange={setPassword}
            onEnter={() => open(backup, password)}
          />
          <Footer>
            <BigButton busy={busy} disabled={password === ''} onClick={() => open(backup, password)}>
              {busy ? t('bf.checking') : t('restore.open')}
            </BigButton>
          </Footer>
        </>
      )}
      {backup && 'address' in backup && (
        <>
          <Facts pane facts={{ [t('restore.address')]: <AddressText short address={backup.address} /> }} />
          <Notice tone="bad">{t('restore.warn')}</Notice>
          {whatElseGoes && createElement(whatElseGoes)}
          <TypedWipe busy={busy} onConfirm={() => replace(backup)}>
            {busy ? t('restore.replacing') : t('restore.replace')}
          </TypedWipe>
        </>
      )}
      {error && <Notice tone="bad">{error}</Notice>}
    </>
  )
}
