import { type ReactNode, useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { hasPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'
import { hasPasskeyPassword } from '#keyring/client/passkeys/passwordFromPasskey.ts'
import { isVaultPasswordError } from '#security/isVaultPasswordError.ts'

import { passwordByPasskey } from './passwordByPasskey.ts'
import { useIdentityT } from './texts.ts'

interface Press {
  busy?: boolean
  disabled: boolean
  onClick: () => void
}

/** "Is it you?": asks for the wallet's password or a passkey that gives it. The proof is what the password opens. */
export function ConfirmIdentity<Opened>({
  open,
  onOpened,
  passkeyFault,
  disabled = false,
  children,
}: {
  open: (password: string) => Promise<Opened>
  onOpened: (opened: Opened) => void
  /**
   * Offers any passkey of this device beside the password, and says why one failed. Without it a passkey answers only
   * where the wallet was made from one: nobody knows that password, so there is no field.
   */
  passkeyFault?: (reason: unknown) => string
  disabled?: boolean
  /** The buttons. `passkey` is there when one is offered beside the password. */
  children: (press: { confirm: Press; passkey: Press | undefined }) => ReactNode
}) {
  const t = useIdentityT()
  const [password, setPassword] = useState('')
  const [error, setError] = useState<string>()
  const [hasPasskey, setHasPasskey] = useState(false)
  const isBeside = passkeyFault !== undefined
  useEffect(() => {
    const ask = isBeside ? hasPasskeyPassword : hasPasskeyAccount
    ask().then(setHasPasskey, () => undefined)
  }, [isBeside])

  const { busy, run } = useRun()
  const prove = (obtain: () => Promise<string>, faultOf: (reason: unknown) => string) =>
    void run(async () => {
      setError(undefined)
      try {
        const opened = await open(await obtain())
        setPassword('')
        onOpened(opened)
      } catch (reason) {
        setError(faultOf(reason))
      }
    })
  const passwordFault = (reason: unknown) =>
    isVaultPasswordError(reason) ? t('identity.wrong') : humanizeError(reason, t('identity.wrong'))
  const byPasskey = () => prove(passwordByPasskey, passkeyFault ?? passwordFault)
  const byPassword = () => prove(async () => password, passwordFault)

  const needsNoPassword = hasPasskey && !isBeside
  const canConfirm = !disabled && (needsNoPassword || password !== '')
  return (
    <>
      {needsNoPassword ? (
        error && <Notice tone="bad">{error}</Notice>
      ) : (
        <PasswordField
          value={password}
          onChange={setPassword}
          placeholder={t('identity.password')}
          // What a passkey may open, a password manager may, too.
          managed={isBeside ? 'current-password' : 'off'}
          autoFocus={!isBeside}
          onEnter={canConfirm ? byPassword : undefined}
          error={error}
        />
      )}
      {children({
        confirm: { busy, disabled: !canConfirm, onClick: needsNoPassword ? byPasskey : byPassword },
        passkey: hasPasskey && isBeside ? { disabled: disabled || busy, onClick: byPasskey } : undefined,
      })}
    </>
  )
}
