import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { markBiometricSignoff } from '#app/session/signingGate.ts'
import { Button } from '#app/ui/Button.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { hasPasskeyPassword, passwordFromPasskey } from '#keyring/client/passkeys/passwordFromPasskey.ts'

import { useDappT } from './texts.ts'

export function ConfirmIdentity({ disabled, onConfirmed }: { disabled: boolean; onConfirmed: () => void }) {
  const t = useDappT()
  const common = useCommonT()
  const [password, setPassword] = useState('')
  const [error, setError] = useState<string>()
  const [offersPasskey, setOffersPasskey] = useState(false)
  const { busy, run } = useRun()
  useEffect(() => {
    // A wallet that was made from a passkey has no password that anybody knows.
    hasPasskeyPassword().then(setOffersPasskey, () => undefined)
  }, [])

  const confirm = (obtain: () => Promise<string>, ifRefused: string) =>
    void run(async () => {
      setError(undefined)
      try {
        await keyring.confirmPassword(await obtain())
        setPassword('')
        onConfirmed()
      } catch {
        setError(ifRefused)
      }
    })
  const canConfirm = password !== '' && !disabled
  const byPassword = () => confirm(async () => password, t('guard.badPassword'))
  const byPasskey = async () => {
    const known = await passwordFromPasskey()
    // The signature that follows needn't ask again.
    markBiometricSignoff()
    return known
  }
  return (
    <>
      <PasswordField
        value={password}
        onChange={setPassword}
        placeholder={t('guard.walletPassword')}
        managed="current-password"
        onEnter={canConfirm ? byPassword : undefined}
        error={error}
      />
      <div className="z-pair">
        <Button intent="ghost" busy={busy} disabled={!canConfirm} onClick={byPassword}>
          {common('act.confirm')}
        </Button>
        {offersPasskey && (
          <Button
            intent="plain"
            disabled={disabled || busy}
            onClick={() => confirm(byPasskey, t('guard.passkeyFailed'))}
          >
            {t('guard.usePasskey')}
          </Button>
        )}
      </div>
    </>
  )
}
