/*
 * Collects what the private coin panels show of one account: the external balances, the shielded
 * Zcash snapshot and a lookup of single rows.
 */
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { useExternalView } from '#portfolio/external/useExternalBalances.ts'
import { useZcashShieldedBalance } from '#portfolio/private/zcashShieldedBalance.ts'

export function usePrivateCoins(account: WalletAccount) {
  const { xmr, zec, privateRows } = useExternalView(account)
  const snapshot = useZcashShieldedBalance(account.id)
  // Gives undefined while the coin has no row, which callers must handle.
  const holding = (symbol: 'XMR' | 'ZEC') => privateRows.find((one) => one.symbol === symbol)
  return { xmr, zec, snapshot, holding }
}
