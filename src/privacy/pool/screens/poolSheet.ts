import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { PoolOwner } from '#privacy/pool/PoolOwner.ts'
import type { DizedoruToken, PrivateBalances } from '#privacy/pool/service/poolReads.ts'

export interface PoolSheetProps {
  readonly network: DizedoruNetwork
  readonly owner: PoolOwner & { readonly account: WalletAccount }
  readonly tokens: readonly [DizedoruToken, ...DizedoruToken[]]
  /** None while they aren't read. */
  readonly balances: PrivateBalances | undefined
  /** Others can pay the account inside the pool; `undefined` while that isn't known. */
  readonly registered: boolean | undefined
  readonly onClose: () => void
}
