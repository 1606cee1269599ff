/*
 * Renders the switches for unlocking and signing with the device's check, and asks for the wallet
 * password where a change needs it. `usePasskeyUnlockSetting` holds the real state and does the
 * work; only the wish to turn unlocking on lives here. Turning off is tried without a password
 * first, and if the hook then reports `awaitsPassword`, a second prompt repeats the call with one.
 */
import { commonT } from '#app/i18n/common.ts'
import { useState } from 'react'

import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { Button } from '#app/ui/Button.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'

import { usePasskeyT } from './texts.ts'
import { usePasskeyUnlockSetting } from './usePasskeyUnlockSetting.ts'

/** The device's own check, as rows of the settings: it opens the wallet, and can stand before every signature. */
export function PasskeyUnlockRows() {
  const t = usePasskeyT()
  const { kind, withIt } = useBiometricWords()
  const setting = usePasskeyUnlockSetting()
  const [asking, ask] = useState(false)
  // `asksToSign` keeps its switch on screen even where passkeys aren't supported or unlocking is
  // off, so that it can still be turned off.
  const { isSupported, unlock, asksToSign, isStranded, awaitsPassword, error, busy } = setting
  if (!unlock) return null
  const turnOn = (password: string) => void setting.turnOn(password)
  return (
    <>
      {unlock.made ? (
        <Row
          bare
          icon="touch"
          name={t('passkey.titleAccount', { withIt })}
          note={t('passkey.descAccount')}
          wholeNote
          under={t('passkey.on')}
        />
      ) : (
        <ToggleRow
          bare
          icon="touch"
          label={t('passkey.titleUnlock', { withIt })}
          note={t(isSupported ? 'passkey.descUnlock' : 'passkey.unsupported')}
          disabled={!isSupported}
          on={unlock.on || asking}
          onChange={(wanted) => {
            // Turning on only opens the prompt, and the switch shows as on meanwhile. Flipping it
            // back closes the prompt without a call. `asking` stays true after a success, so
            // turning off has to reset it here; otherwise the prompt would come back as soon as
            // `unlock.on` is false.
            ask(wanted && !unlock.on)
            if (unlock.on) void setting.turnOff('unlock')
          }}
        />
      )}
      {asking && !unlock.on && <AskPassword action={t('passkey.confirm')} busy={busy} onConfirm={turnOn} />}
      {((isSupported && unlock.on) || asksToSign) && (
        <ToggleRow
          bare
          icon="shield"
          label={t(`bioSign.label.${kind}`)}
          note={t(isStranded ? 'bioSign.stranded' : 'bioSign.note')}
          on={asksToSign}
          onChange={(wanted) => void (wanted ? setting.askToSign() : setting.turnOff('signing'))}
        />
      )}
      {awaitsPassword && (
        <AskPassword
          note={t('passkey.offNeedsPw')}
          action={t('passkey.confirmOff')}
          busy={busy}
          onConfirm={(password) => void setting.turnOff(awaitsPassword, password)}
        />
      )}
      {error && (
        <div className="z-inset">
          <Notice tone="bad">{error}</Notice>
        </div>
      )}
    </>
  )
}

/**
 * Keeps the password in its own state, so it is dropped when the prompt leaves the screen. An
 * empty one can be sent neither by Enter nor by the button.
 */
function AskPassword({
  note,
  action,
  busy,
  onConfirm,
}: {
  /**
   * Left out when turning on, where the switch above already explains the step.
   */
  note?: string
  action: string
  busy: boolean
  onConfirm: (password: string) => void
}) {
  const [password, setPassword] = useState('')
  const confirm = () => onConfirm(password)
  return (
    <div className="z-inset">
      {note && <p className="z-note">{note}</p>}
      <PasswordField
        autoFocus
        managed="current-password"
        value={password}
        onChange={setPassword}
        placeholder={commonT('common.walletPassword')}
        onEnter={password === '' ? undefined : confirm}
      />
      <Button busy={busy} disabled={password === ''} onClick={confirm}>
        {action}
      </Button>
    </div>
  )
}
