import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Say } from '#app/ui/Say.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { deployment } from '#config/deployment.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'
import { walletPasswordOrPasskey } from '#security/walletPasswordOrPasskey.ts'

import { usePasskeyBackupT } from './backupTexts.ts'
import { RESTORE_PASSWORD_MIN } from './core/backupKeys.ts'
import type { PasskeyBackupEntry } from './passkeyBackupList.ts'
import {
  createPasskeyBackup,
  passkeySetupWithBackup,
  removePasskeyBackup,
  updatePasskeyBackup,
} from './passkeyBackups.ts'
import { usePasskeyBackups } from './usePasskeyBackups.ts'

/** The wallet's sealed copies on Monad, in the settings: turned on, brought up to date, removed. */
export function PasskeyBackupSection() {
  const t = usePasskeyBackupT()
  const { Name, withIt } = useBiometricWords()
  const backups = usePasskeyBackups()
  const [walletPassword, setWalletPassword] = useState('')
  const [restorePassword, setRestorePassword] = useState('')
  const [alsoAsk, setAlsoAsk] = useState(false)
  const { known, payer, busy, failure } = backups
  if (!known || !passkeySupported() || !deployment.passkeyBackups.contract) return null

  const { live, entries, stale, fromPasskey } = known
  const isOn = entries.length > 0
  const canWrite = live && payer !== undefined
  const asksWalletPassword = failure?.password || (!fromPasskey && canWrite && (!isOn || stale.size > 0))
  const asksRestorePassword = entries.some((entry) => entry.requiresPassword && stale.has(entry.owner))
  const isLongEnough = restorePassword.length >= RESTORE_PASSWORD_MIN
  const missing = (asksWalletPassword && walletPassword === '') || (alsoAsk && !isLongEnough)
  const clear = () => {
    setWalletPassword('')
    setRestorePassword('')
    setAlsoAsk(false)
  }
  const wanted = alsoAsk ? restorePassword : undefined

  const turnOn = () =>
    payer &&
    backups.act(
      (onStep) => createPasskeyBackup(payer, { password: walletPassword, restorePassword: wanted, onStep }),
      t('pb.onDone', { withIt }),
      clear,
    )
  const addHere = () =>
    payer &&
    backups.act(
      async (onStep) => {
        const password = await walletPasswordOrPasskey(walletPassword)
        if (!password) throw new Error('Enter your wallet password.')
        await passkeySetupWithBackup(payer, password, { restorePassword: wanted, onStep })
      },
      t('pb.deviceDone'),
      clear,
    )
  const update = (entry: PasskeyBackupEntry) =>
    payer &&
    backups.act(
      (onStep) =>
        updatePasskeyBackup(entry, payer, {
          password: walletPassword,
          // What the backup asks for stays as it is.
          restorePassword: entry.requiresPassword && restorePassword,
          onStep,
        }),
      t('pb.updated'),
      clear,
    )
  const remove = (entry: PasskeyBackupEntry) =>
    payer && backups.act((onStep) => removePasskeyBackup(entry, payer, onStep), t('pb.removed'), clear)

  return (
    <Section title={t('pb.title', { bio: Name })} aside={<Tag>{t(isOn ? 'pb.on' : 'pb.off')}</Tag>}>
      <Pane>
        <p className="z-note">{t('pb.sub')}</p>
        {entries.map((entry) => (
          <Backup
            key={entry.owner}
            entry={entry}
            isStale={stale.has(entry.owner)}
            disabled={busy || !canWrite}
            canUpdate={!missing && (!entry.requiresPassword || isLongEnough)}
            onUpdate={() => void update(entry)}
            onRemove={() => void remove(entry)}
          />
        ))}
        {asksRestorePassword && (
          <PasswordField
            label={t('pb.restorePwUpdate')}
            value={restorePassword}
            onChange={setRestorePassword}
          />
        )}
        {canWrite && (!isOn || fromPasskey) && (
          <>
            <Check checked={alsoAsk} onChange={setAlsoAsk}>
              {t('pb.alsoAsk')}
            </Check>
            {alsoAsk && (
              <PasswordField
                label={t('pb.restorePwNew', { min: RESTORE_PASSWORD_MIN })}
                value={restorePassword}
                onChange={setRestorePassword}
              />
            )}
          </>
        )}
        {asksWalletPassword && (
          <PasswordField label={t('pb.walletPw')} value={walletPassword} onChange={setWalletPassword} />
        )}
        {canWrite && !isOn && (
          <>
            <Say icon="eye">{t(fromPasskey ? 'pb.riskAccount' : 'pb.riskNew')}</Say>
            <BigButton icon="touch" busy={busy} disabled={missing} onClick={() => void turnOn()}>
              {t('pb.turnOn')}
            </BigButton>
          </>
        )}
        {canWrite && isOn && fromPasskey && (
          <BigButton variant="ghost" busy={busy} disabled={missing} onClick={() => void addHere()}>
            {t('pb.addHere')}
          </BigButton>
        )}
        {!live && <Say tone="wait">{t('pb.arriving')}</Say>}
        {live && !payer && <Say tone="wait">{t('pb.needsAccount')}</Say>}
        {backups.step && <p className="z-note">{t(`pb.step.${backups.step}`)}</p>}
        {backups.done && <Say tone="good">{backups.done}</Say>}
        {failure && (
          <Say tone="bad">
            {!failure.password ? failure.text : t(walletPassword === '' ? 'pb.enterPw' : 'pb.wrongPw')}
          </Say>
        )}
      </Pane>
    </Section>
  )
}

/** One sealed copy. Removing it takes two presses. */
function Backup({
  entry,
  isStale,
  disabled,
  canUpdate,
  onUpdate,
  onRemove,
}: {
  entry: PasskeyBackupEntry
  isStale: boolean
  disabled: boolean
  canUpdate: boolean
  onUpdate: () => void
  onRemove: () => void
}) {
  const t = usePasskeyBackupT()
  const common = useCommonT()
  const [removing, setRemoving] = useState(false)
  return (
    <div className="z-stack">
      <Say tone={isStale ? 'wait' : 'good'}>
        {t(isStale ? 'pb.needsUpdate' : 'pb.upToDate')}
        {entry.requiresPassword && ` · ${t('pb.hasPassword')}`}
      </Say>
      {removing ? (
        <>
          <p className="z-note">{t(entry.requiresPassword ? 'pb.removeWarnPw' : 'pb.removeWarn')}</p>
          <div className="z-pair">
            <Button intent="bad" disabled={disabled} onClick={onRemove}>
              {t('pb.confirm')}
            </Button>
            <Button intent="plain" onClick={() => setRemoving(false)}>
              {common('act.cancel')}
            </Button>
          </div>
        </>
      ) : (
        <div className="z-pair">
          {isStale && (
            <Button intent="ghost" disabled={disabled || !canUpdate} onClick={onUpdate}>
              {t('pb.update')}
            </Button>
          )}
          <Button intent="plain" disabled={disabled} onClick={() => setRemoving(true)}>
            {t('pb.remove')}
          </Button>
        </div>
      )}
    </div>
  )
}
