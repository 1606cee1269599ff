import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import type { PasskeySignIn } from '#security/passkeys/signInWithPasskey.ts'

import { useQuestionT } from './questionTexts.ts'
import type { usePasskeyWays } from './usePasskeyWays.ts'

/** Asks for the password of a passkey's backup, or whether an empty wallet is meant, or one that may have a backup. */
export function PasskeyQuestion({
  found,
  doing,
  onAnswer,
  onWithoutBackup,
  onCancel,
}: {
  found: PasskeySignIn
  /** The button whose work is under way. */
  doing: ReturnType<typeof usePasskeyWays>['doing']
  onAnswer: (restorePassword?: string) => void
  onWithoutBackup: () => void
  onCancel: () => void
}) {
  const t = useQuestionT()
  const { withIt } = useBiometricWords()
  const common = useCommonT()
  const [password, setPassword] = useState('')
  const isBackup = found.kind === 'backup'
  const isUnknown = !isBackup && found.backupCheckFailed
  return (
    <Pane>
      <div>
        <h2 className="z-head">
          {t(isBackup ? 'welcome.restorePw' : isUnknown ? 'welcome.silentTitle' : 'welcome.emptyTitle')}
        </h2>
        <p className="z-text">
          {isBackup
            ? t('welcome.lostPw', { withIt })
            : t(isUnknown ? 'welcome.silentBody' : 'welcome.emptyBody')}
        </p>
      </div>
      {isBackup && (
        <PasswordField
          autoFocus
          managed="current-password"
          value={password}
          onChange={setPassword}
          placeholder={t('welcome.restorePwPlaceholder')}
          onEnter={() => onAnswer(password)}
        />
      )}
      <div className="z-stack">
        <BigButton
          busy={doing === 'answer'}
          disabled={doing === 'ownWallet' || (isBackup && password === '')}
          onClick={() => onAnswer(password)}
        >
          {t(doing === 'answer' ? 'welcome.opening' : isBackup ? 'welcome.openWallet' : 'welcome.openIt')}
        </BigButton>
        {isBackup && (
          <BigButton
            variant="ghost"
            busy={doing === 'ownWallet'}
            disabled={doing === 'answer'}
            onClick={onWithoutBackup}
          >
            {t('welcome.withoutPw')}
          </BigButton>
        )}
        <BigButton variant="plain" disabled={doing !== undefined} onClick={onCancel}>
          {common('act.cancel')}
        </BigButton>
      </div>
    </Pane>
  )
}
