/*
 * Shows how the vault is unlocked on this device and lets the person add a passkey or switch
 * between passkey and device key. What is offered follows from the controller's state. Switching
 * to a method that already has its slot happens at once, while a device key that does not exist
 * yet is first set up in a dialog. Both paths end in `controller.useUnlockMethod`.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { PinPair } from '#passwords/screens/access/UnlockChoiceFields.tsx'
import { useProtection, useUnlockChoice } from '#passwords/screens/access/useUnlockChoice.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { bold } from '#passwords/screens/parts/bold.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Question } from '#passwords/screens/parts/Question.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { useKovraT } from '#passwords/screens/texts.ts'
import type { UnlockMethod } from '#passwords/session/KovraState.ts'

import { SettingsSection } from './SettingsSection.tsx'
import { useVaultSettingsT } from './texts.ts'

export function UnlockSection() {
  const { controller, state } = useKovra()
  const { passkeyCount, passkeysSupported, hasDeviceSlot, needsPin } = state
  const t = useVaultSettingsT()
  const kept = useProtection()
  // One task serves adding and switching: its `busy` disables all these keys, so two changes of
  // the unlock method cannot be started side by side from here.
  const { busy, error, run } = useTask()
  const [enrolling, setEnrolling] = useState(false)
  const byPasskey = state.unlockMethod === 'passkey'
  const switchTo = (method: UnlockMethod) => run(() => controller.useUnlockMethod(method))
  // Adding a passkey announces success only once the controller has finished; a failure goes to
  // the error line instead.
  const add = () => run(() => controller.addPasskey().then(() => announce(t('unlock.added'))))
  // Builds one of the small keys below; the conditions there decide which of them appear. The
  // passkey key needs at least one passkey, whereas the device key is offered even without a slot,
  // since the dialog can create it.
  const key = (text: string, onClick: () => void) => (
    <Button intent="ghost" disabled={busy} onClick={onClick}>
      {text}
    </Button>
  )
  return (
    <SettingsSection title={t('unlock')} note={t('unlock.note')}>
      <p>
        {bold(
          byPasskey
            ? t('unlock.passkey', { count: passkeyCount })
            : t(needsPin ? 'unlock.devicePin' : 'unlock.device', kept),
        )}
      </p>
      <div className="kovra-keys">
        {passkeysSupported && key(t('unlock.add'), add)}
        {byPasskey &&
          key(t('unlock.toDevice'), () => (hasDeviceSlot ? switchTo('device') : setEnrolling(true)))}
        {!byPasskey && passkeyCount > 0 && key(t('unlock.toPasskey'), () => switchTo('passkey'))}
      </div>
      <ErrorLine error={error} />
      {enrolling && <DeviceKeyDialog onClose={() => setEnrolling(false)} />}
    </SettingsSection>
  )
}

/**
 * Creates the device key. It has a task of its own, so a failure shows inside the sheet and not in
 * the section behind it.
 */
function DeviceKeyDialog({ onClose }: { onClose: () => void }) {
  const { controller } = useKovra()
  const t = useVaultSettingsT()
  const shared = useKovraT()
  const common = useCommonT()
  const kept = useProtection()
  const choice = useUnlockChoice('device')
  const { busy, error, setError, run } = useTask()
  const enrol = () => {
    // An invalid choice stops here with its own message, before the controller is called. Such a
    // fault never makes the task busy.
    if (choice.fault) return setError(choice.fault)
    // The order matters: if the controller rejects, neither the announcement nor the closing
    // happens, and the sheet stays open with the error and the choice as made.
    run(async () => {
      await controller.useUnlockMethod('device', choice.request)
      announce(t('deviceKey.done'))
      onClose()
    })
  }
  return (
    <Question
      title={t('deviceKey')}
      text={t('deviceKey.text', kept)}
      error={error}
      no={common('act.cancel')}
      onNo={onClose}
      yes={
        <BigButton busy={busy} onClick={enrol}>
          {busy ? shared('saving') : t('deviceKey.do')}
        </BigButton>
      }
    >
      <PinPair choice={choice} />
    </Question>
  )
}
