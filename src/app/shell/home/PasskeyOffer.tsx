import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { biometricWords } from '#app/session/platform/biometricWords.ts'
import { Button } from '#app/ui/Button.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Say } from '#app/ui/Say.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { storageKeys } from '#config/storageKeys.ts'
import { hasPasskeyAccount, hasPasskeyUnlock } from '#keyring/client/passkeys/passkeyRecords.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'
import { enablePasskeyUnlock } from '#keyring/client/passkeys/passkeyUnlock.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

import { useHomeT } from './texts.ts'

/** Offers to open the wallet with the device's own check, or says that it does. */
export function PasskeyOffer() {
  const t = useHomeT()
  const [on, setOn] = useState<boolean>()
  const [dismissed, setDismissed] = useState(wasDismissed)
  useEffect(() => {
    if (!passkeySupported()) return
    void Promise.all([hasPasskeyAccount(), hasPasskeyUnlock()]).then(
      (has) => setOn(has.includes(true)),
      // Unknown is no reason to offer it.
      () => undefined,
    )
  }, [])
  if (on === undefined || (!on && dismissed)) return null
  if (on) {
    return (
      <Say icon="touch" tone="good">
        {renderRichText(t('ruvel.on', { name: biometricWords().Name }), { b: (name) => <b>{name}</b> })}
      </Say>
    )
  }
  const dismiss = () => {
    setDismissed(true)
    try {
      localStorage.setItem(storageKeys.app.passkeyOfferDismissed, '1')
    } catch {
      // It comes back with the next visit.
    }
  }
  return <Offer onDone={() => setOn(true)} onDismiss={dismiss} />
}

function Offer({ onDone, onDismiss }: { onDone: () => void; onDismiss: () => void }) {
  const t = useHomeT()
  const common = useCommonT()
  const [asking, setAsking] = useState(false)
  const [password, setPassword] = useState('')
  const [error, setError] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onSuccess: () => {
      setPassword('')
      onDone()
    },
    onError: (failure) => {
      const wrong = failure instanceof Error && failure.message === VAULT_AUTH_MESSAGE
      setError(wrong ? t('ruvel.wrongPw') : humanizeError(failure, t('ruvel.setupFailed')))
    },
  })
  const turnOn = () => {
    if (!asking) setAsking(true)
    else if (password !== '') void run(() => enablePasskeyUnlock(password))
  }
  return (
    <Pane>
      <div className="z-offer">
        <div>
          <h2 className="z-name">{t('ruvel.turnOnTitle', { unlock: biometricWords().unlock })}</h2>
          <p className="z-note">{t('ruvel.sub')}</p>
        </div>
        <IconButton icon="close" label={t('dismiss')} onClick={onDismiss} />
      </div>
      {asking && (
        <PasswordField
          value={password}
          onChange={setPassword}
          placeholder={t('ruvel.pwPlaceholder')}
          note={t('ruvel.note')}
          error={error}
          onEnter={turnOn}
          disabled={busy}
          autoFocus
        />
      )}
      <Button intent="ghost" busy={busy} disabled={asking && password === ''} onClick={turnOn}>
        {asking ? common('act.confirm') : t('ruvel.turnOn')}
      </Button>
    </Pane>
  )
}

function wasDismissed(): boolean {
  try {
    return localStorage.getItem(storageKeys.app.passkeyOfferDismissed) === '1'
  } catch {
    return false
  }
}
