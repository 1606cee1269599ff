import type { AlgorandKeyType } from '#keyring/core/signRequests.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** An account, and which of its two Algorand addresses a screen works on. */
export interface AlgorandOwner {
  account: WalletAccount
  accountType: AlgorandKeyType
}
