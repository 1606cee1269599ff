import { useState } from 'react'

import { useAccountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Chevron } from '#app/ui/Chevron.tsx'
import { Face } from '#app/ui/Face.tsx'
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
        <Face name={String(account.index + 1)} seed={account.evmAddress || account.id} size={32} />
        <span className="z-name">{nameOf(account)}</span>
        <Chevron open={open} />
      </button>
      {open && <AccountSheet hasPasskey={hasPasskey} onClose={() => setOpen(false)} />}
    </>
  )
}
