import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** One wallet with its accounts. */
export interface AccountGroup {
  walletId: string
  name: string
  kind: WalletAccount['kind']
  /** The wallet that comes from this device's passkey. */
  isPasskey: boolean
  accounts: readonly WalletAccount[]
}

/** In the order in which each wallet first occurs. A wallet from a passkey was the first on its device. */
export function accountGroups(accounts: readonly WalletAccount[], hasPasskey: boolean): AccountGroup[] {
  const wallets = new Map<string, WalletAccount[]>()
  for (const account of accounts) {
    const known = wallets.get(account.walletId)
    if (known) known.push(account)
    else wallets.set(account.walletId, [account])
  }
  const passkeyWallet = hasPasskey ? accounts.find(({ kind }) => kind === 'hd')?.walletId : undefined
  return [...wallets.entries()].map(([walletId, items]) => {
    const { walletName, kind } = items[0] as WalletAccount
    return { walletId, name: walletName, kind, isPasskey: walletId === passkeyWallet, accounts: items }
  })
}
