import { useEffect, useState } from 'react'

import { useUnlockField } from '#app/session/useUnlockField.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Title } from '#app/ui/Title.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { useDappT } from '#guard/screens/texts.ts'
import { hasPasskeyPassword } from '#keyring/client/passkeys/passwordFromPasskey.ts'
import { passwordByPasskey } from '#security/identity/passwordByPasskey.ts'

import { useExtT } from './texts.ts'

export function ExtUnlockScreen({ origin, onReject }: { origin: string; onReject: () => void }) {
  const t = useExtT()
  const dappT = useDappT()
  const { unlock, clearError } = useWalletStore()
  const { password, isWrong, field } = useUnlockField(t('ext.wrongPassword'))
  const [offersPasskey, setOffersPasskey] = useState(false)
  const [passkeyFailed, setPasskeyFailed] = useState(false)
  const { busy, run } = useRun({ onStart: () => setPasskeyFailed(false) })
  useEffect(() => {
    // A wallet that was made from a passkey has no password that anybody knows.
    hasPasskeyPassword().then(setOffersPasskey, () => undefined)
  }, [])
  // A failure leaves its sentence in the store.
  const submit = () => {
    if (password !== '' && !isWrong) void run(() => unlock(password).catch(() => undefined))
  }
  const byPasskey = async () => {
    try {
      await unlock(await passwordByPasskey(), false)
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
          {...field}
          onEnter={submit}
          autoFocus
          error={passkeyFailed ? dappT('guard.passkeyFailed') : field.error}
        />
        <BigButton busy={busy} disabled={password === ''} onClick={submit}>
          {t('ext.unlock')}
        </BigButton>
        {offersPasskey && (
          <BigButton variant="ghost" icon="touch" disabled={busy} onClick={() => void run(byPasskey)}>
            {t('ext.usePasskey')}
          </BigButton>
        )}
        <BigButton variant="plain" onClick={onReject}>
          {dappT('shared.reject')}
        </BigButton>
      </Footer>
    </PageShell>
  )
}
