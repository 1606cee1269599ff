import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { WalletState } from './WalletState.ts'

/** An account keeps its id when its place in the list shifts. The place decides only where the id is gone. */
export function selectAccount(
  accounts: readonly WalletAccount[],
  id: string | undefined,
  index: number,
): Pick<WalletState, 'accounts' | 'account' | 'activeIndex'> {
  const named = accounts.findIndex((account) => account.id === id)
  const activeIndex = named >= 0 ? named : Math.max(0, Math.min(index, accounts.length - 1))
  return { accounts, activeIndex, account: accounts[activeIndex] ?? null }
}
