/*
 * Opens a vault that exists on this device, by passkey or by the device's key with a PIN where one
 * is needed. The controller does the unlocking, and explain sorts its failures: a missing key gets
 * a banner that leads to recovery, a refusal clears the PIN, and other errors only show their
 * text. After a success nothing is done here, as KovraApp changes the view with the phase.
 */
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PasswordField } from '#app/ui/PasswordField.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { BrandMark } from '#passwords/screens/parts/BrandMark.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { DeviceKeyMissing, UnlockCancelledError } from '#passwords/session/errors.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

import { useAccessT } from './texts.ts'
import { useProtection } from './useUnlockChoice.ts'
import { useUntilLock } from './useUntilLock.ts'

export function UnlockScreen({ onRecover }: { onRecover: () => void }) {
  const { controller, state } = useKovra()
  const t = useAccessT()
  const kept = useProtection()
  const { busy, error, run } = useTask()
  const [{ pin }, type] = useUntilLock({ pin: '' })
  // Holds the text of the banner and not just a flag. It is apart from the task's error because
  // the banner also offers the way to recovery.
  const [keyGone, setKeyGone] = useState<string>()
  const byPasskey = state.unlockMethod === 'passkey'
  // With a passkey no PIN is asked for, even if needsPin is set.
  const asksPin = !byPasskey && state.needsPin
  const lacksPin = asksPin && pin === ''

  const explain = (failure: unknown) => {
    if (failure instanceof DeviceKeyMissing) {
      setKeyGone(kovraErrorText(failure))
      // The banner already shows the reason, so the error line gets no text of its own.
      return ''
    }
    // Other failures say nothing about the PIN, so it stays in the field for the next try.
    if (!isRefusal(failure)) return kovraErrorText(failure)
    type({ pin: '' })
    // A refusal with its own message shows that. One with a blank message becomes "wrong PIN" if a
    // PIN was asked for, and otherwise the text for a cancelled unlock.
    if (failure.message.trim()) return kovraErrorText(failure)
    return asksPin ? t('unlock.wrongPin') : kovraErrorText(new UnlockCancelledError())
  }
  const submit = () => {
    // Takes away the banner of the last try, which would otherwise stay beside the result of this
    // one.
    setKeyGone(undefined)
    run(() => controller.unlock(asksPin ? { pin } : {}), explain)
  }
  return (
    <>
      <BrandMark size={56} />
      <Heading text={state.lockedReason && localizeKovraText(state.lockedReason)}>
        {t('unlock.title')}
      </Heading>
      {asksPin && (
        <PasswordField
          label="PIN"
          autoFocus
          managed="current-password"
          value={pin}
          onChange={(text) => type({ pin: text })}
        />
      )}
      {keyGone && (
        <Banner
          kind="warn"
          title={t('unlock.keyGone')}
          action={<Button onClick={onRecover}>{t('unlock.recoverNow')}</Button>}
        >
          {keyGone}
        </Banner>
      )}
      <ErrorLine error={error} />
      <Footer note={byPasskey ? t('unlock.note.passkey') : t('unlock.note.device', kept)}>
        <BigButton type="submit" disabled={lacksPin} busy={busy} onClick={submit}>
          {byPasskey
            ? t(busy ? 'waitingForPasskey' : 'unlock.passkey')
            : t(busy ? 'unlock.running' : 'unlock.do')}
        </BigButton>
        <BigButton variant="plain" onClick={onRecover}>
          {t('unlock.lost')}
        </BigButton>
      </Footer>
    </>
  )
}

/**
 * DeviceKeyLocked is recognised by its name, not its class, so renaming that error would send it
 * down the path that keeps the PIN. The type guard lets explain read the message.
 */
const isRefusal = (error: unknown): error is Error =>
  error instanceof UnlockCancelledError || (error instanceof Error && error.name === 'DeviceKeyLocked')
