import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** A locked wallet knows no accounts, so a request can be bound to one only after the unlock. None when it was removed. */
export function unlockedAccounts(): Promise<readonly WalletAccount[]> {
  return new Promise((resolve) => {
    const check = () => {
      const { status, accounts } = useWalletStore.getState()
      if (status === 'locked') return
      unsubscribe()
      resolve(accounts)
    }
    const unsubscribe = useWalletStore.subscribe(check)
    check()
  })
}
