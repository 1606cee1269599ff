import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Title } from '#app/ui/Title.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { useDappT } from '#guard/screens/texts.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

import { useExtT } from './texts.ts'

export function ExtUnlockScreen({ origin, onReject }: { origin: string; onReject: () => void }) {
  const t = useExtT()
  const common = useCommonT()
  const dappT = useDappT()
  const { unlock, error, clearError } = useWalletStore()
  const [password, setPassword] = useState('')
  const { busy, run } = useRun()
  // An empty try would count towards the wipe after failed unlocks. A failure leaves its sentence in the store.
  const submit = () => void (password !== '' && run(() => unlock(password).catch(() => undefined)))
  return (
    <PageShell narrow>
      <Logo size={56} />
      <Title text={t('ext.unlockBody', { site: origin.replace('https://', '') })}>
        {t('ext.unlockTitle')}
      </Title>
      <Footer>
        <PasswordField
          value={password}
          onChange={(text) => {
            clearError()
            setPassword(text)
          }}
          placeholder={common('common.password')}
          onEnter={submit}
          autoFocus
          error={error !== null && (error === VAULT_AUTH_MESSAGE ? t('ext.wrongPassword') : error)}
        />
        <BigButton busy={busy} disabled={password === ''} onClick={submit}>
          {t('ext.unlock')}
        </BigButton>
        <BigButton variant="plain" onClick={onReject}>
          {dappT('shared.reject')}
        </BigButton>
      </Footer>
    </PageShell>
  )
}
