import { useAccountName } from '#app/session/useAccountName.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** "2. Main · Savings": an account among those of all wallets. */
export function useAccountLabel(): (account: WalletAccount) => string {
  const nameOf = useAccountName()
  return (account) =>
    `${account.index + 1}. ${[account.walletName, nameOf(account)].filter(Boolean).join(' · ')}`
}
