import { useAccountName } from '#app/session/useAccountName.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { shortAddress } from '#lib/format/address.ts'

/** Who pays, for the facts of a review. */
export function PayingAccount({ account, address }: { account: WalletAccount; address: string }) {
  const nameOf = useAccountName()
  return (
    <>
      {nameOf(account)} <small className="z-mono">{shortAddress(address)}</small>
    </>
  )
}
