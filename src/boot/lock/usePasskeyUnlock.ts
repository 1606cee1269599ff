import { useEffect, useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { useRun } from '#app/ui/useRun.ts'
import { hasPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'
import { hasPasskeyPassword } from '#keyring/client/passkeys/passwordFromPasskey.ts'
import { passwordByPasskey } from '#security/identity/passwordByPasskey.ts'

import { errorSentence } from '#app/i18n/errorSentence.ts'
import { useLockT } from './texts.ts'

export function usePasskeyUnlock(): {
  available: boolean
  /** The wallet was made from a passkey, so nobody knows its password. Not after a failure: then any way is offered. */
  isOnlyWay: boolean
  waiting: boolean
  error: string | undefined
  unlock: () => void
} {
  const t = useLockT()
  const { unlock, clearError } = useWalletStore()
  const [available, setAvailable] = useState(false)
  const [isOnlyWay, setOnlyWay] = useState(false)
  const [error, setError] = useState<string>()
  useEffect(() => {
    if (!passkeySupported()) return
    const ask = (read: () => Promise<boolean>) => read().catch(() => false)
    // Both at once, or the screen would have neither a passkey nor a password for a moment.
    void Promise.all([ask(hasPasskeyPassword), ask(hasPasskeyAccount)]).then(([has, isOnly]) => {
      setAvailable(has)
      setOnlyWay(isOnly)
    })
  }, [])
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onError: (reason) => {
      // The error belongs to this button, not to the password's field.
      clearError()
      void errorSentence(reason, t(isOnlyWay ? 'lock.passkeyAgain' : 'lock.passkeyFailed')).then(setError)
      setOnlyWay(false)
    },
  })
  const open = async () => unlock(await passwordByPasskey(), false)
  return { available, isOnlyWay, waiting: busy, error, unlock: () => void run(open) }
}
