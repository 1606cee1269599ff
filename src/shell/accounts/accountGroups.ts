import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { groupBy } from '#lib/groupBy.ts'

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
  const passkeyWallet = hasPasskey ? accounts.find(({ kind }) => kind === 'hd')?.walletId : undefined
  return [...groupBy(accounts, ({ walletId }) => walletId)].map(([walletId, items]) => {
    const { walletName, kind } = items[0]
    return { walletId, name: walletName, kind, isPasskey: walletId === passkeyWallet, accounts: items }
  })
}
