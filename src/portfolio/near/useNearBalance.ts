import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { useExternalBalances } from '#portfolio/external/useExternalBalances.ts'

/** Undefined while it is unread or stale, and in privacy mode. */
export function useNearBalance(account: WalletAccount): { amount: number; raw: bigint } | undefined {
  const { data, isEnabled } = useExternalBalances(account)
  // Any token may call itself NEAR. The coin itself is the one without a source.
  const { amount = null, raw, stale } = data?.find(({ symbol, src }) => symbol === 'NEAR' && !src) ?? {}
  return isEnabled && !stale && amount !== null && raw !== undefined ? { amount, raw } : undefined
}
