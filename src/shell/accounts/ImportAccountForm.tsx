import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { SecretInput } from '#app/ui/SecretInput.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { useAccountsT } from './texts.ts'

/** Shorter than any phrase or key. */
const LEAST_LENGTH = 10

export function ImportAccountForm({
  kind,
  action,
  onBack,
  onDone,
}: {
  kind: 'wallet' | 'key'
  action: (secret: string) => Promise<void>
  onBack: () => void
  onDone: () => void
}) {
  const t = useAccountsT()
  const [text, setText] = useState('')
  const [error, setError] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onSuccess: onDone,
    onError: (reason) => setError(humanizeError(reason, t('accounts.importFailed'))),
  })
  const secret = text.trim()
  const enough = secret.length >= LEAST_LENGTH
  const submit = () => {
    if (enough) void run(() => action(secret))
  }
  return (
    <>
      <PanelBar
        title={t(kind === 'wallet' ? 'accounts.importWallet' : 'accounts.importKey')}
        onBack={onBack}
      />
      <p className="z-text">{t(kind === 'wallet' ? 'accounts.walletHelp' : 'accounts.keyHelp')}</p>
      <SecretInput
        purpose="secret"
        autoFocus
        value={text}
        onChange={setText}
        placeholder={t(kind === 'wallet' ? 'accounts.walletPlaceholder' : 'accounts.keyPlaceholder')}
        wrap={kind === 'wallet' ? 'words' : 'anywhere'}
        onEnter={submit}
        error={error}
      />
      <Footer>
        <BigButton disabled={!enough} busy={busy} onClick={submit}>
          {t(busy ? 'accounts.importing' : 'accounts.importBtn')}
        </BigButton>
      </Footer>
    </>
  )
}
