/*
 * Removes the wallet from the device after a typed confirmation. The button stays disabled until
 * the typed text equals the word, then runs the store's `wipe`. Success closes the page through
 * `onClose`; failure keeps it open with a readable message, and the word is still typed for
 * another try.
 */
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { End } from '#app/ui/End.tsx'
import { Say } from '#app/ui/Say.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { useRevealT } from './texts.ts'

/** Typed by hand, so that nobody removes a wallet by accident. The same in every language. */
const WORD = 'WIPE'

/**
 * `onClose` is also the success handler, so it is called after a finished removal and not after a
 * failed one.
 */
export function WipePage({ onClose }: { onClose: () => void }) {
  const t = useRevealT()
  // `accounts` serves only the second warning, which appears as soon as one account is not of kind
  // 'hd'.
  const { accounts, wipe } = useWalletStore()
  // Compared exactly and with case: 'wipe' or 'WIPE ' in this state leaves the button disabled.
  const [typed, setTyped] = useState('')
  const [error, setError] = useState<string>()
  // `busy` also switches the button's label, so a removal that takes a while is seen to be going
  // on.
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onSuccess: onClose,
    onError: (thrown) => setError(humanizeError(thrown)),
  })
  return (
    <>
      <Say tone="bad">{t('wipe.warn')}</Say>
      {accounts.some(({ kind }) => kind !== 'hd') && <Say tone="bad">{t('wipe.imported')}</Say>}
      <TextField
        code
        label={t('wipe.label')}
        placeholder={t('wipe.placeholder')}
        value={typed}
        onChange={setTyped}
      />
      {error && <Say tone="bad">{error}</Say>}
      <End>
        <BigButton variant="bad" busy={busy} disabled={typed !== WORD} onClick={() => void run(wipe)}>
          {busy ? t('wipe.removing') : t('wipe.button')}
        </BigButton>
      </End>
    </>
  )
}
