import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** "2. Main · Savings": an account among those of all wallets. */
export function useAccountLabel(): (account: WalletAccount) => string {
  const nameOf = useFullAccountName()
  return (account) => `${account.index + 1}. ${nameOf(account)}`
}
