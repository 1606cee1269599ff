import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { IntentKind } from './intentChains.ts'

/** The account's own address on chains of this kind; "" where it has none. */
export function addressOf(account: WalletAccount, kind: IntentKind): string {
  const address = kind === 'bitcoincash' ? account.bitcoinCashAddress : account[`${kind}Address`]
  return !address || address === '0x' ? '' : address
}
