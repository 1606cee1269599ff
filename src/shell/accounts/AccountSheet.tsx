import { Fragment, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useAccountName } from '#app/session/useAccountName.ts'
import { useWalletName } from '#app/session/useWalletName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { AccountFace } from '#app/ui/AccountFace.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { UnreadCount } from '#app/ui/talk/UnreadCount.tsx'
import { tellIfUnsaved } from '#app/ui/tellIfUnsaved.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { shortAddress4 } from '#lib/format/address.ts'
import { useUnreadMail } from '#messaging/unreadMail.ts'
import { useOtherPortfolios } from '#portfolio/useOtherPortfolios.ts'

import { AccountBadge } from './AccountBadge.tsx'
import { accountGroups, type AccountGroup } from './accountGroups.ts'
import { ImportAccountForm } from './ImportAccountForm.tsx'
import { useAccountsT } from './texts.ts'

type View = 'list' | 'wallet' | 'key'

export function AccountSheet({ hasPasskey, onClose }: { hasPasskey: boolean; onClose: () => void }) {
  const t = useAccountsT()
  const { addWallet, importPrivateKey } = useWalletStore()
  const [view, setView] = useState<View>('list')
  return (
    <BottomSheet label={t('accounts.title')} onClose={onClose}>
      {view === 'list' ? (
        <AccountList hasPasskey={hasPasskey} onClose={onClose} onImport={setView} />
      ) : (
        <ImportAccountForm
          kind={view}
          action={view === 'wallet' ? addWallet : importPrivateKey}
          onBack={() => setView('list')}
          onDone={onClose}
        />
      )}
    </BottomSheet>
  )
}

function AccountList({
  hasPasskey,
  onClose,
  onImport,
}: {
  hasPasskey: boolean
  onClose: () => void
  onImport: (kind: 'wallet' | 'key') => void
}) {
  const t = useAccountsT()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  useOtherPortfolios(accounts)
  return (
    <>
      <PanelBar title={t('accounts.title')} onClose={onClose} />
      <div className="z-accounts">
        {accountGroups(accounts, hasPasskey).map((group) => (
          <Wallet key={group.walletId} group={group} onChosen={onClose} />
        ))}
      </div>
      <Footer note={t('accounts.encrypted')}>
        <div className="z-pair">
          <BigButton variant="ghost" onClick={() => onImport('wallet')}>
            {t('accounts.importWallet')}
          </BigButton>
          <BigButton variant="ghost" onClick={() => onImport('key')}>
            {t('accounts.importKey')}
          </BigButton>
        </div>
      </Footer>
    </>
  )
}

function Wallet({ group, onChosen }: { group: AccountGroup; onChosen: () => void }) {
  const t = useAccountsT()
  const nameOf = useAccountName()
  const name = useWalletName()(group.name)
  const { account: current, setActiveAccount, addAccount } = useWalletStore()
  const unread = useUnreadMail()
  const [error, setError] = useState<string>()
  const { run } = useRun({
    onStart: () => setError(undefined),
    onError: (reason) => setError(humanizeError(reason, t('accounts.addFailed'))),
  })
  return (
    <section>
      <div className="z-section">
        <h2 className="z-head">
          {name} <AccountBadge kind={group.kind} isPasskey={group.isPasskey} />
        </h2>
        {group.kind === 'hd' && (
          <LinkButton onClick={() => void run(() => addAccount(group.walletId))}>
            {t('accounts.addAccount')}
          </LinkButton>
        )}
      </div>
      {error && <Notice tone="bad">{error}</Notice>}
      <Rows label={name}>
        {group.accounts.map((account) => (
          <Row
            key={account.id}
            mark={<AccountFace account={account} />}
            name={nameOf(account)}
            note={addressesOf(account)}
            current={account.id === current?.id}
            value={
              account.id === current?.id ? (
                <Icon name="check" small />
              ) : (
                <UnreadCount count={unread[account.id] ?? 0} />
              )
            }
            onClick={() => {
              void tellIfUnsaved(setActiveAccount(account.id))
              onChosen()
            }}
          />
        ))}
      </Rows>
    </section>
  )
}

/** Each in one piece, however narrow the row is. */
const addressesOf = ({ evmAddress, solanaAddress }: WalletAccount) =>
  [evmAddress, solanaAddress].filter(Boolean).map((address, at) => (
    <Fragment key={address}>
      {at > 0 && ' · '}
      <span className="z-money">{shortAddress4(address)}</span>
    </Fragment>
  ))
