/*
 * Shows the passkey backups of this wallet and lets the user add, update, remove or forget them.
 * `usePasskeyBackups` supplies the entries, the paying account and the state of the running
 * action; this component holds only what is typed and whether the form is open. From both it works
 * out which fields to show and which buttons to enable. Actions that write to the chain go through
 * the local `act`, which needs a payer; forgetting goes straight to `backups.act`.
 */
import { useState } from 'react'

import { commonT, useCommonT } from '#app/i18n/common.ts'
import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { passkeyBackups } from '#config/deployment/passkeyBackups.ts'
import { passkeySupported } from '#keyring/client/passkeys/passkeySupported.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { RepeatPassword } from '#security/backup/RepeatPassword.tsx'
import { walletPasswordOrPasskey } from '#security/walletPasswordOrPasskey.ts'

import { usePasskeyBackupT } from './backupTexts.ts'
import { RESTORE_PASSWORD_MIN } from './core/backupKeys.ts'
import { forgetPasskeyBackup, type PasskeyBackupEntry } from './passkeyBackupList.ts'
import {
  createPasskeyBackup,
  PasswordMissing,
  passkeySetupWithBackup,
  removePasskeyBackup,
  updatePasskeyBackup,
} from './passkeyBackups.ts'
import { usePasskeyBackups } from './usePasskeyBackups.ts'
import type { BackupStep } from './sealAndStoreBackup.ts'

export function PasskeyBackupSection() {
  const t = usePasskeyBackupT()
  const common = useCommonT()
  const { Name, withIt } = useBiometricWords()
  const backups = usePasskeyBackups()
  const [walletPassword, setWalletPassword] = useState('')
  // One value for two uses: the password of a stale backup that asks for one, and the password
  // chosen for a new backup.
  const [restorePassword, setRestorePassword] = useState('')
  const [repeat, setRepeat] = useState('')
  const [alsoAsk, setAlsoAsk] = useState(false)
  const [adding, setAdding] = useState(false)
  const { known, payer, busy } = backups
  // Stands after the hooks, because React needs the same hooks in the same order on each render.
  if (!passkeyBackups.contract || !known || !passkeySupported()) return null

  const { live, entries, stale, fromPasskey } = known
  const isOn = entries.length > 0
  // "Soon" wins over the count: while backups aren't live, even existing entries don't show the
  // section as on.
  const badge = !live ? 'pb.soon' : isOn ? 'pb.on' : 'pb.off'
  const canWrite = live && payer !== undefined
  // A first backup, or one more with a passkey of this device: also for whoever no longer has the first one's passkey.
  const canAdd = canWrite && (!isOn || fromPasskey || adding || backups.failure !== undefined)
  // A wallet opened by passkey is asked only if an action turned out to lack the password.
  // Otherwise the field appears once there is something to write: with the form open, or with one
  // stale entry and the form closed.
  const asksWalletPassword = backups.lacksPassword || (!fromPasskey && canWrite && (adding || stale.size > 0))
  // An update seals the backup anew, so a stale one that asks for a password needs it typed again.
  // Up-to-date entries don't bring up the field.
  const asksRestorePassword = entries.some((entry) => entry.requiresPassword && stale.has(entry.owner))
  const isLongEnough = restorePassword.length >= RESTORE_PASSWORD_MIN
  // Holds back both adding and updating. The repeated password counts only while the box is
  // ticked: with it unticked and no wallet password asked for, nothing is missing, whatever is
  // left in the other fields.
  const missing =
    (asksWalletPassword && walletPassword === '') ||
    (alsoAsk && !(isLongEnough && repeat === restorePassword))
  // Empties the passwords and closes the form. It serves the cancel button and is also handed to
  // `backups.act` with each action.
  const clear = () => {
    setWalletPassword('')
    setRestorePassword('')
    setRepeat('')
    setAlsoAsk(false)
    setAdding(false)
  }
  // Without a payer this does nothing. The account is passed on as an argument, so the work gets
  // one that is surely defined.
  const act = (work: (payer: WalletAccount, onStep: OnStep) => Promise<unknown>, success: string) =>
    payer && void backups.act(walletPassword, (onStep) => work(payer, onStep), success, clear)
  // Text left in the field after the box is unticked must not become the backup's password.
  const wanted = alsoAsk ? restorePassword : undefined

  // For the first backup only; with an entry on the list, the same button runs `addHere`.
  const turnOn = () =>
    act(
      (account, onStep) =>
        createPasskeyBackup(account, { password: walletPassword, restorePassword: wanted, onStep }),
      t('pb.onDone', { withIt }),
    )
  const addHere = () =>
    act(async (account, onStep) => {
      // The typed password may be empty when the wallet was opened by passkey, so this call may
      // find another way to it. Without a result the work stops before any passkey is set up.
      const password = await walletPasswordOrPasskey(walletPassword)
      if (!password) throw new PasswordMissing()
      await passkeySetupWithBackup(account, password, { restorePassword: wanted, onStep })
    }, t('pb.deviceDone'))
  // For a backup without a password of its own, `restorePassword` is passed as false, even if the
  // field holds text meant for another entry. Where it has one, `canUpdate` has already required
  // the minimum length.
  const update = (entry: PasskeyBackupEntry) =>
    act(
      (account, onStep) =>
        updatePasskeyBackup(entry, account, {
          password: walletPassword,
          // What the backup asks for stays as it is.
          restorePassword: entry.requiresPassword && restorePassword,
          onStep,
        }),
      t('pb.updated'),
    )
  const remove = (entry: PasskeyBackupEntry) =>
    act((account, onStep) => removePasskeyBackup(entry, account, onStep), t('pb.removed'))
  // Goes round `act` on purpose of its needs: it only changes this device's list, so it must work
  // without a paying account.
  const forget = ({ owner }: PasskeyBackupEntry) =>
    void backups.act(walletPassword, () => forgetPasskeyBackup(owner), t('pb.forgotten'), clear)

  // The add button has two jobs. The first press only opens the form, so missing input doesn't
  // disable it; the second starts `turnOn` or `addHere`, and by then the fields must be complete.
  return (
    <Section
      title={t('pb.title', { bio: Name })}
      aside={<Tag tone={badge === 'pb.on' ? 'good' : undefined}>{t(badge)}</Tag>}
    >
      <Pane>
        <p className="z-note">{t('pb.sub', { withIt })}</p>
        {entries.map((entry) => (
          <Backup
            key={entry.owner}
            entry={entry}
            fromPasskey={fromPasskey}
            isStale={stale.has(entry.owner)}
            busy={busy}
            canWrite={canWrite}
            canUpdate={!missing && (!entry.requiresPassword || isLongEnough)}
            onUpdate={() => update(entry)}
            onRemove={() => remove(entry)}
            onForget={() => forget(entry)}
          />
        ))}
        {asksRestorePassword && (
          <PasswordField
            label={t('pb.restorePwUpdate')}
            value={restorePassword}
            onChange={setRestorePassword}
          />
        )}
        {canAdd && adding && (
          <>
            <Check checked={alsoAsk} onChange={setAlsoAsk}>
              {t(fromPasskey ? 'pb.alsoAskAccount' : 'pb.alsoAsk')}
            </Check>
            {alsoAsk && (
              <>
                <PasswordField
                  managed="new-password"
                  label={t('pb.restorePwNew', { min: RESTORE_PASSWORD_MIN })}
                  value={restorePassword}
                  onChange={setRestorePassword}
                />
                <RepeatPassword of={restorePassword} value={repeat} onChange={setRepeat} />
              </>
            )}
          </>
        )}
        {asksWalletPassword && (
          <PasswordField
            autoFocus={adding}
            label={commonT('common.walletPassword')}
            value={walletPassword}
            onChange={setWalletPassword}
          />
        )}
        {adding && !(isOn && fromPasskey) && (
          <Notice icon="eye">{t(fromPasskey ? 'pb.riskAccount' : 'pb.riskNew')}</Notice>
        )}
        {canAdd && (
          <BigButton
            variant={adding ? 'primary' : 'ghost'}
            icon="touch"
            busy={busy}
            disabled={adding && missing}
            onClick={!adding ? () => setAdding(true) : isOn ? addHere : turnOn}
          >
            {t(isOn ? 'pb.addHere' : 'pb.turnOn')}
          </BigButton>
        )}
        {canAdd && adding && (
          <BigButton variant="plain" disabled={busy} onClick={clear}>
            {common('act.cancel')}
          </BigButton>
        )}
        {!live && <Notice tone="wait">{t('pb.arriving')}</Notice>}
        {live && !payer && <Notice tone="wait">{t('pb.needsAccount')}</Notice>}
        {backups.step && <p className="z-note">{t(`pb.step.${backups.step}`)}</p>}
        {backups.done && <Notice tone="good">{backups.done}</Notice>}
        {backups.failure && <Notice tone="bad">{backups.failure}</Notice>}
      </Pane>
    </Section>
  )
}

type OnStep = (step: BackupStep) => void

/** One sealed copy. Removing it takes two presses. */
function Backup({
  entry,
  fromPasskey,
  isStale,
  busy,
  canWrite,
  canUpdate,
  onUpdate,
  onRemove,
  onForget,
}: {
  entry: PasskeyBackupEntry
  /**
   * Picks the warning before a removal: if true, it replaces both of the others.
   */
  fromPasskey: boolean
  isStale: boolean
  busy: boolean
  /**
   * False blocks updating and the final removal, but not the first press on "Remove". That press
   * must stay possible, as the way to `onForget` leads through it.
   */
  canWrite: boolean
  /**
   * Whether the typed passwords suffice. It matters only for a stale entry, as no other shows the
   * update button.
   */
  canUpdate: boolean
  onUpdate: () => void
  onRemove: () => void
  /** Only this device's list: whoever has lost the passkey can do no more. */
  onForget: () => void
}) {
  const t = usePasskeyBackupT()
  const common = useCommonT()
  const removeWarning = entry.requiresPassword ? 'pb.removeWarnPw' : 'pb.removeWarn'
  const disabled = busy || !canWrite
  // Undefined shows the ordinary buttons, "backup" asks before the sealed copy is removed, and
  // "entry" before it is only forgotten. "Entry" is reached from "backup" alone, and cancelling
  // either leads back to undefined.
  const [removing, setRemoving] = useState<'backup' | 'entry'>()
  const stop = () => setRemoving(undefined)
  return (
    <div className="z-stack">
      <Notice tone={isStale ? 'wait' : 'good'}>
        {t(isStale ? 'pb.needsUpdate' : 'pb.upToDate')}
        {entry.requiresPassword && ` · ${t('pb.hasPassword')}`}
      </Notice>
      {removing === 'backup' && (
        <>
          <p className="z-note">{t(fromPasskey ? 'pb.removeWarnAccount' : removeWarning)}</p>
          <p className="z-note">{t('pb.removedPast')}</p>
          <div className="z-pair">
            <Button
              intent="bad"
              disabled={disabled}
              onClick={() => {
                // Closes the question first, so the entry is back to its ordinary buttons while
                // the removal runs, and after it if it fails.
                stop()
                onRemove()
              }}
            >
              {t('pb.confirm')}
            </Button>
            <Button intent="plain" onClick={stop}>
              {common('act.cancel')}
            </Button>
          </div>
          <Button intent="plain" onClick={() => setRemoving('entry')}>
            {t('pb.lost')}
          </Button>
        </>
      )}
      {removing === 'entry' && (
        <>
          <p className="z-note">{t('pb.lostWarn')}</p>
          <div className="z-pair">
            <Button intent="bad" disabled={busy} onClick={onForget}>
              {t('pb.forget')}
            </Button>
            <Button intent="plain" onClick={stop}>
              {common('act.cancel')}
            </Button>
          </div>
        </>
      )}
      {!removing && (
        <div className="z-pair">
          {isStale && (
            <Button intent="ghost" disabled={disabled || !canUpdate} onClick={onUpdate}>
              {t('pb.update')}
            </Button>
          )}
          <Button intent="plain" disabled={busy} onClick={() => setRemoving('backup')}>
            {t('pb.remove')}
          </Button>
        </div>
      )}
    </div>
  )
}
