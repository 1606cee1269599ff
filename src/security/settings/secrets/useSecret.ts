import { useState } from 'react'

import { useRun } from '#app/ui/useRun.ts'

import { revealFault } from './revealFault.ts'

/** A secret behind the wallet's password. It is in memory only while it is seen. */
export function useSecret<Secret>(ask: (password: string) => Promise<Secret>) {
  const [password, setPassword] = useState('')
  const [secret, setSecret] = useState<Secret>()
  const [error, setError] = useState<string>()
  const { busy, run } = useRun<Secret>({
    onStart: () => setError(undefined),
    onSuccess: (revealed) => {
      setPassword('')
      setSecret(() => revealed)
    },
    onError: (thrown) => setError(revealFault(thrown)),
  })
  return {
    /** For the field that asks for the password. */
    field: { value: password, onChange: setPassword, error },
    secret,
    busy,
    reveal: () => void run(() => ask(password)),
    forget: () => setSecret(undefined),
  }
}
