import { useState } from 'react'

import { useAccountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { AccountFace } from '#app/ui/AccountFace.tsx'
import { Chevron } from '#app/ui/Chevron.tsx'
import { useIsPasskeyWallet } from '#security/useIsPasskeyWallet.ts'

import { AccountSheet } from './AccountSheet.tsx'
import { useAccountsT } from './texts.ts'

export function AccountSwitcher() {
  const nameOf = useAccountName()
  const t = useAccountsT()
  const account = useWalletStore((wallet) => wallet.account)
  const [open, setOpen] = useState(false)
  const hasPasskey = useIsPasskeyWallet()
  if (!account) return null
  return (
    <>
      <button
        className="z-account"
        type="button"
        aria-label={t('accounts.switch', { name: nameOf(account) })}
        aria-haspopup="dialog"
        onClick={() => setOpen(true)}
      >
        <AccountFace account={account} size={32} />
        <span className="z-name">{nameOf(account)}</span>
        <Chevron open={open} />
      </button>
      {open && <AccountSheet hasPasskey={hasPasskey} onClose={() => setOpen(false)} />}
    </>
  )
}
