import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Title } from '#app/ui/Title.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { useDappT } from '#guard/screens/texts.ts'
import { hasPasskeyPassword, passwordFromPasskey } from '#keyring/client/passkeys/passwordFromPasskey.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

import { useExtT } from './texts.ts'

export function ExtUnlockScreen({ origin, onReject }: { origin: string; onReject: () => void }) {
  const t = useExtT()
  const common = useCommonT()
  const dappT = useDappT()
  const { unlock, error, clearError } = useWalletStore()
  const [password, setPassword] = useState('')
  const [offersPasskey, setOffersPasskey] = useState(false)
  const [passkeyFailed, setPasskeyFailed] = useState(false)
  const { busy, run } = useRun({ onStart: () => setPasskeyFailed(false) })
  useEffect(() => {
    // A wallet that was made from a passkey has no password that anybody knows.
    hasPasskeyPassword().then(setOffersPasskey, () => undefined)
  }, [])
  // Neither an empty try nor the same again is a guess: some wallets are removed after a few. A failure leaves its
  // sentence in the store.
  const submit = () => {
    if (password !== '' && error !== VAULT_AUTH_MESSAGE)
      void run(() => unlock(password).catch(() => undefined))
  }
  const byPasskey = async () => {
    try {
      const known = await passwordFromPasskey()
      markBiometricSignoff()
      await unlock(known, false)
    } catch {
      clearError()
      setPasskeyFailed(true)
    }
  }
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
          error={
            passkeyFailed
              ? dappT('guard.passkeyFailed')
              : error !== null && (error === VAULT_AUTH_MESSAGE ? t('ext.wrongPassword') : error)
          }
        />
        <BigButton busy={busy} disabled={password === ''} onClick={submit}>
          {t('ext.unlock')}
        </BigButton>
        {offersPasskey && (
          <BigButton variant="ghost" icon="touch" disabled={busy} onClick={() => void run(byPasskey)}>
            {dappT('guard.usePasskey')}
          </BigButton>
        )}
        <BigButton variant="plain" onClick={onReject}>
          {dappT('shared.reject')}
        </BigButton>
      </Footer>
    </PageShell>
  )
}
