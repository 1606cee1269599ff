import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

import { useWalletStore } from './useWalletStore.ts'

/** What is typed to open the wallet, for a `PasswordField`, and why the last try failed. */
export function useUnlockField(wrongPassword: string) {
  const common = useCommonT()
  const { error, clearError } = useWalletStore()
  const [password, setPassword] = useState('')
  const isWrong = error === VAULT_AUTH_MESSAGE
  return {
    password,
    /** The same again would be no other guess, and some wallets are removed after a few. */
    isWrong,
    field: {
      value: password,
      onChange: (text: string) => {
        clearError()
        setPassword(text)
      },
      placeholder: common('common.password'),
      error: isWrong ? wrongPassword : error,
      // The line keeps its room: the field stays where it is as the error appears.
      note: '\u00a0',
    },
  }
}
