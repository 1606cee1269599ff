/*
 * Gives the caller a password in one of two ways: typed into the field, or read from a passkey
 * when one is on offer. Both end in the same `onPassword`, and both are shut while the caller or
 * the passkey is at work. Nothing here learns whether the password was right; the caller tells
 * that back through `error`.
 */
import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { hasPasskeyPassword, passwordFromPasskey } from '#keyring/client/passkeys/passwordFromPasskey.ts'

import { useShieldedT } from './texts.ts'

/** Asks for the wallet's password or a passkey that gives it. Whoever gets it checks it. */
export function PasswordOrPasskeyConfirm({
  why,
  busy = false,
  button,
  error,
  onPassword,
}: {
  why: string
  busy?: boolean
  button: string
  error?: string | undefined
  onPassword: (secret: string) => void
}) {
  const t = useShieldedT()
  const common = useCommonT()
  const [password, setPassword] = useState('')
  const [offersPasskey, setOffersPasskey] = useState(false)
  const [passkeyError, setPasskeyError] = useState<string>()
  useEffect(() => {
    // If the check fails, the passkey button just stays away and typing still works.
    hasPasskeyPassword().then(setOffersPasskey, () => undefined)
  }, [])
  const passkey = useRun<string>({
    onStart: () => setPasskeyError(undefined),
    onSuccess: (secret) => {
      // The person has just been checked, so the key ring needn't ask again.
      markBiometricSignoff()
      // The passkey's password goes straight to the caller and not into the field. The sign-off
      // has to be marked before, as the caller may turn to the key ring at once.
      onPassword(secret)
    },
    onError: (reason) => setPasskeyError(humanizeError(reason, t('zs.err.passkey'))),
  })
  const isWorking = busy || passkey.busy
  const submit = () => {
    // Enter gets here too, past the button's `disabled`, so both conditions are checked again.
    if (!isWorking && password !== '') onPassword(password)
  }
  return (
    <div className="z-group">
      <p className="z-text">{why}</p>
      <PasswordField
        value={password}
        onChange={setPassword}
        placeholder={t('zs.pwPlaceholder')}
        managed="current-password"
        onEnter={submit}
        disabled={isWorking}
        error={error ?? passkeyError}
      />
      <BigButton busy={busy} disabled={isWorking || password === ''} onClick={submit}>
        {busy ? common('common.working') : button}
      </BigButton>
      {offersPasskey && (
        <BigButton variant="ghost" disabled={isWorking} onClick={() => void passkey.run(passwordFromPasskey)}>
          {t('zs.confirmPasskey')}
        </BigButton>
      )}
    </div>
  )
}
