import { commonT } from '#app/i18n/common.ts'
import { useState } from 'react'

import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import {
  isStrongPassword,
  MIN_PASSWORD_LENGTH,
  newPasswordNote,
  passwordStrength,
} from '#app/settings/passwordStrength.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { StrengthMeter } from '#app/ui/StrengthMeter.tsx'

import { RepeatPassword } from './RepeatPassword.tsx'
import { useBackupT } from './texts.ts'
import { useBackupFile } from './useBackupFile.ts'

/** Writes every wallet of this device into one file that a password opens. Closed it is one button. */
export function BackupFileDialog({
  filePrefix,
  startOpen = false,
  onDone,
  onCancel,
}: {
  filePrefix?: string
  startOpen?: boolean
  onDone?: () => void
  onCancel?: () => void
}) {
  const t = useBackupT()
  const backup = useBackupFile({ filePrefix, startOpen, onDone })
  const { step, error, busy } = backup
  if (step.at === 'closed') {
    return (
      <div className="z-stack">
        <BigButton variant="ghost" icon="file" onClick={backup.open}>
          {t('bf.download')}
        </BigButton>
        {step.saved && <Notice tone="good">{t('bf.saved')}</Notice>}
      </div>
    )
  }
  return (
    <Pane>
      {step.at === 'wallet' ? (
        <WalletStep byPasskey={backup.byPasskey} busy={busy} error={error} onConfirm={backup.confirm} />
      ) : (
        <FileStep why={step.why} busy={busy} error={error} onSave={backup.saveUnder} />
      )}
      <BigButton
        variant="plain"
        disabled={busy}
        onClick={() => {
          backup.cancel()
          onCancel?.()
        }}
      >
        {t('bf.cancel')}
      </BigButton>
    </Pane>
  )
}

function WalletStep({
  byPasskey,
  busy,
  error,
  onConfirm,
}: {
  byPasskey: boolean
  busy: boolean
  error: string | undefined
  onConfirm: (password: string) => Promise<void>
}) {
  const t = useBackupT()
  const { withIt } = useBiometricWords()
  const [password, setPassword] = useState('')
  if (byPasskey) {
    return (
      <>
        <p className="z-text">{t('bf.confirmWith', { withIt })}</p>
        {error && <Notice tone="bad">{error}</Notice>}
        <BigButton icon="touch" busy={busy} onClick={() => void onConfirm('')}>
          {busy ? t('bf.checking') : t('bf.confirmBtn', { withIt })}
        </BigButton>
      </>
    )
  }
  const confirm = () => void onConfirm(password)
  return (
    <>
      <PasswordField
        autoFocus
        label={commonT('common.walletPassword')}
        value={password}
        onChange={setPassword}
        error={error}
        onEnter={password === '' ? undefined : confirm}
      />
      <BigButton busy={busy} disabled={password === ''} onClick={confirm}>
        {busy ? t('bf.checking') : t('bf.continue')}
      </BigButton>
    </>
  )
}

function FileStep({
  why,
  busy,
  error,
  onSave,
}: {
  why: 'passkey' | 'weak'
  busy: boolean
  error: string | undefined
  onSave: (password: string) => Promise<void>
}) {
  const t = useBackupT()
  const { withIt } = useBiometricWords()
  const [password, setPassword] = useState('')
  const [repeat, setRepeat] = useState('')
  const ready = isStrongPassword(password) && repeat === password
  const save = () => void onSave(password)
  return (
    <>
      <Notice tone="wait" icon="lock">
        {why === 'passkey' ? t('bf.needPasskey', { withIt }) : t('bf.needWeak')}
      </Notice>
      <PasswordField
        autoFocus
        managed="new-password"
        label={t('bf.filePw', { min: MIN_PASSWORD_LENGTH })}
        value={password}
        onChange={setPassword}
        note={<StrengthMeter strength={passwordStrength(password)} />}
      />
      <RepeatPassword of={password} value={repeat} onChange={setRepeat} onEnter={ready ? save : undefined} />
      {error && <Notice tone="bad">{error}</Notice>}
      <Footer note={newPasswordNote(password)}>
        <BigButton busy={busy} disabled={!ready} onClick={save}>
          {busy ? t('bf.encrypting') : t('bf.downloadBtn')}
        </BigButton>
      </Footer>
    </>
  )
}
