import { useAccountName } from '#app/session/useAccountName.ts'
import { copyText } from '#app/ui/copyText.ts'
import { Icon } from '#app/ui/Icon.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { useCopied } from '#app/ui/useCopied.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { shortAddress } from '#lib/format/address.ts'

import { useAccountsT } from './texts.ts'

/** One account with the two addresses that people ask for most. */
export function AccountCard({ account }: { account: WalletAccount }) {
  const nameOf = useAccountName()
  return (
    <section>
      <div className="z-section">
        <h3 className="z-name">{nameOf(account)}</h3>
        <span className="z-note">HD #{account.index}</span>
      </div>
      <Rows label={nameOf(account)}>
        {account.evmAddress && <CopyRow label="EVM" value={account.evmAddress} />}
        {account.solanaAddress && <CopyRow label="Solana" value={account.solanaAddress} />}
      </Rows>
    </section>
  )
}

/** Shows the ends of a long value; a press copies all of it. */
export function CopyRow({ label, value }: { label: string; value: string }) {
  const t = useAccountsT()
  const { copied, press } = useCopied(() => copyText(value))
  return (
    <Row
      name={label}
      value={
        copied ? (
          t('copyRow.copied')
        ) : (
          <>
            <span className="z-mono">{shortAddress(value)}</span> <Icon name="copy" small />
          </>
        )
      }
      onClick={press}
    />
  )
}
