/*
 * Joins the translated names of a wallet and its account with a dot.
 */
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useAccountName } from './useAccountName.ts'
import { useWalletName } from './useWalletName.ts'

/** "Wallet 1 · Account 2", for where accounts of several wallets meet. */
export function useFullAccountName(): (
  account: Pick<WalletAccount, 'kind' | 'name' | 'walletName'>,
) => string {
  const walletName = useWalletName()
  const accountName = useAccountName()
  // An empty name is dropped along with its dot, so that no separator stands alone.
  return (account) => [walletName(account.walletName), accountName(account)].filter(Boolean).join(' · ')
}
