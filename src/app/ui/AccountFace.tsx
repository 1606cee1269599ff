import { useAccountName } from '#app/session/useAccountName.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { Face } from './Face.tsx'

/** The face of one of the wallet's own accounts, the same on every screen. */
export function AccountFace({
  account,
  size,
}: {
  account: Pick<WalletAccount, 'kind' | 'name' | 'id' | 'evmAddress'>
  size?: number
}) {
  const nameOf = useAccountName()
  return <Face name={nameOf(account)} seed={account.evmAddress || account.id} {...(size && { size })} />
}
