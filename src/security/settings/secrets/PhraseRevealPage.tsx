/*
 * Shows a wallet's recovery phrase once its password has been accepted. The outer component
 * decides whose phrase it is, and the inner one holds the password, the error and the words. A
 * successful run of `revealMnemonic` swaps the form for the word grid and a copy button; a failed
 * one leaves the form in place with a message from revealFault.
 */
import { useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { End } from '#app/ui/End.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { RecoveryPhraseGrid } from '#app/ui/RecoveryPhraseGrid.tsx'
import { Say } from '#app/ui/Say.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { revealFault } from './revealFault.ts'
import { SecretCopyButton } from './SecretCopyButton.tsx'
import { useRevealT } from './texts.ts'

/** The phrase of the wallet that the selected account belongs to, behind the password. */
export function PhraseRevealPage() {
  const t = useRevealT()
  // `account` is the selected one and may be missing; `accounts` is the list searched when the
  // selection has no phrase.
  const { account, accounts } = useWalletStore()
  // An imported account has no phrase. Then it is the first wallet's, and the screen says so.
  const owner = account?.kind === 'hd' ? account : accounts.find(({ kind }) => kind === 'hd')
  // With an imported account selected and the list [imported, hd of A, hd of B], the notice names
  // the imported account and the phrase offered is A's. With nothing selected A's is offered too,
  // but without the notice. With no hd account in the list there is no form at all.
  return (
    <>
      {account && account.kind !== 'hd' && (
        <Say icon="key">{t('reveal.imported', { account: account.name })}</Say>
      )}
      {owner && <PhraseReveal key={owner.walletId} id={owner.walletId} wallet={owner.walletName} />}
    </>
  )
}

/**
 * Mounted with the wallet id as its key. Selecting an account of another wallet therefore starts
 * over with an empty field and no words, so one wallet's phrase can't stay on screen under
 * another's name. Moving between accounts of the same wallet keeps the state.
 */
function PhraseReveal({ id, wallet }: { id: string; wallet: string }) {
  const t = useRevealT()
  const revealMnemonic = useWalletStore((store) => store.revealMnemonic)
  const [password, setPassword] = useState('')
  // Undefined means not revealed yet. Nothing here sets it back, so the words last until the
  // component is unmounted.
  const [words, setWords] = useState<readonly string[]>()
  const [error, setError] = useState<string>()
  const { busy, run } = useRun<readonly string[]>({
    onStart: () => setError(undefined),
    onSuccess: (revealed) => {
      // The password has done its work, so it leaves the state in the same step that brings the
      // words in.
      setPassword('')
      setWords(revealed)
    },
    // `words` stays undefined on failure, which keeps the form and the typed password for another
    // try.
    onError: (thrown) => setError(revealFault(thrown)),
  })
  // This early return has to stay below the hooks, because React needs the same hooks in the same
  // order on each render. The copy button gets the words joined by single spaces, in the order of
  // the grid.
  if (words) {
    return (
      <>
        <h2 className="z-head">{t('reveal.of', { wallet })}</h2>
        <RecoveryPhraseGrid words={words} />
        <div>
          <SecretCopyButton value={words.join(' ')} />
        </div>
        <Say icon="eye">{t('reveal.never')}</Say>
      </>
    )
  }
  return (
    <>
      <p className="z-text">{t('reveal.intro', { wallet })}</p>
      <PasswordField
        autoFocus
        value={password}
        onChange={setPassword}
        placeholder={t('reveal.password')}
        error={error}
      />
      <End>
        <BigButton busy={busy} onClick={() => void run(() => revealMnemonic(password, id))}>
          {t('reveal.button')}
        </BigButton>
      </End>
    </>
  )
}
