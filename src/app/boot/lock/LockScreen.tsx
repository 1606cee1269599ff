/*
 * Takes the password and hands it to the session store's unlock. A failure comes back in two ways:
 * the rejected promise sets off the vibration and the shake, while the sentence under the field
 * comes from the store's error. The sheet for a forgotten password opens over the same page.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { End } from '#app/ui/End.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'

import { ForgotSheet } from './ForgotSheet.tsx'
import { useLockT } from './texts.ts'

export function LockScreen() {
  const t = useLockT()
  const common = useCommonT()
  // From the second failed unlock on, the button for a forgotten password changes from the plain
  // to the ghost variant.
  const { unlock, error, clearError, failedUnlocks } = useWalletStore()
  // Kept here, above the element that is remade after a failure, so the typed text survives the
  // remount.
  const [password, setPassword] = useState('')
  const [unlocking, setUnlocking] = useState(false)
  const [shakes, setShakes] = useState(0)
  const [forgotOpen, setForgotOpen] = useState(false)
  const submit = async () => {
    // Enter in the field calls this directly, past the button's disabled and busy states, so both
    // cases are checked again.
    if (password === '' || unlocking) return
    setUnlocking(true)
    await unlock(password).catch(() => {
      haptic('error')
      setShakes((count) => count + 1)
    })
    // Reached after success and failure alike, because the catch above absorbs the rejection.
    setUnlocking(false)
  }
  return (
    <PageShell centered>
      <Halo size={520} className="z-halo--welcome" />
      <header className="z-brand">
        <Logo size={72} />
        <h1 className="z-title">{t('lock.title')}</h1>
      </header>
      {/* Made afresh for every failure, so that it shakes each time. */}
      <div key={shakes} className={shakes > 0 ? 'z-shake' : undefined}>
        <PasswordField
          value={password}
          onChange={(text) => {
            // Typing removes the last failure's sentence, which no longer describes the text in
            // the field.
            clearError()
            setPassword(text)
          }}
          placeholder={common('common.password')}
          onEnter={() => void submit()}
          autoFocus={shakes > 0}
          error={error !== null && (isWrongPassword(error) ? t('lock.wrongPw') : error)}
        />
      </div>
      <End>
        <BigButton busy={unlocking} disabled={password === ''} onClick={() => void submit()}>
          {unlocking ? t('lock.unlocking') : t('lock.unlock')}
        </BigButton>
        <BigButton variant={failedUnlocks >= 2 ? 'ghost' : 'plain'} onClick={() => setForgotOpen(true)}>
          {t('lock.forgot')}
        </BigButton>
      </End>
      {forgotOpen && <ForgotSheet onClose={() => setForgotOpen(false)} />}
    </PageShell>
  )
}

/**
 * Either wording, in any letter case, is shown as the translated wrong-password sentence. Other
 * errors appear as the store gives them.
 */
const isWrongPassword = (error: string) => /invalid password|corrupted vault/i.test(error)
