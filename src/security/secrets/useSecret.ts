import { useState } from 'react'

import { useRun } from '#app/ui/useRun.ts'
import { useIsPasskeyWallet } from '#security/useIsPasskeyWallet.ts'
import { walletPasswordOrPasskey } from '#security/walletPasswordOrPasskey.ts'

import { revealFault } from './revealFault.ts'

/** A secret behind the wallet's password. It is in memory only while it is seen. */
export function useSecret<Secret>(ask: (password: string) => Promise<Secret>) {
  const [password, setPassword] = useState('')
  const [secret, setSecret] = useState<Secret>()
  const [error, setError] = useState<string>()
  const byPasskey = useIsPasskeyWallet()
  const { busy, run } = useRun<Secret>({
    onStart: () => setError(undefined),
    onSuccess: (revealed) => {
      setPassword('')
      setSecret(() => revealed)
    },
    onError: (thrown) => setError(revealFault(thrown)),
  })
  return {
    /** No password to ask for: the passkey answers. */
    byPasskey,
    field: { value: password, onChange: setPassword, error },
    secret,
    busy,
    reveal: () => void run(async () => ask((await walletPasswordOrPasskey(password)) ?? '')),
    forget: () => setSecret(undefined),
  }
}
