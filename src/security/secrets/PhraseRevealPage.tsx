import { useState } from 'react'

import { useAccountName } from '#app/session/useAccountName.ts'
import { useWalletName } from '#app/session/useWalletName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { RecoveryPhraseGrid } from '#app/ui/RecoveryPhraseGrid.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { ConfirmIdentity } from '#security/identity/ConfirmIdentity.tsx'

import { SecretCopyButton } from './SecretCopyButton.tsx'
import { useRevealT } from './texts.ts'

/** The phrase of the wallet that the selected account belongs to, behind the password. */
export function PhraseRevealPage() {
  const t = useRevealT()
  const accountName = useAccountName()
  const walletName = useWalletName()
  const { account, accounts } = useWalletStore()
  // An imported account has no phrase. Then it is the first wallet's, and the screen says so.
  const owner = account?.kind === 'hd' ? account : accounts.find(({ kind }) => kind === 'hd')
  return (
    <>
      {account && account.kind !== 'hd' && (
        <Notice icon="key">{t('reveal.imported', { account: accountName(account) })}</Notice>
      )}
      {owner && (
        <PhraseReveal key={owner.walletId} id={owner.walletId} wallet={walletName(owner.walletName)} />
      )}
    </>
  )
}

function PhraseReveal({ id, wallet }: { id: string; wallet: string }) {
  const t = useRevealT()
  const revealMnemonic = useWalletStore((store) => store.revealMnemonic)
  const [words, setWords] = useState<readonly string[]>()
  if (words) {
    return (
      <>
        <h2 className="z-head">{t('reveal.of', { wallet })}</h2>
        <RecoveryPhraseGrid words={words} />
        <div>
          <SecretCopyButton value={words.join(' ')} />
        </div>
        <Notice icon="eye">{t('reveal.never')}</Notice>
      </>
    )
  }
  return (
    <>
      <p className="z-text">{t('reveal.intro', { wallet })}</p>
      <ConfirmIdentity open={(password) => revealMnemonic(password, id)} onOpened={setWords}>
        {({ confirm }) => (
          <Footer>
            <BigButton {...confirm}>{t('reveal.button')}</BigButton>
          </Footer>
        )}
      </ConfirmIdentity>
    </>
  )
}
