/*
 * Leads through making a new vault: choose how to unlock and what the second part is, save the
 * kit, and, if the draft has words, write them down and confirm one. The draft lives in the
 * controller's state, while the step is local, so each later step is shown only when both fit. One
 * task is shared by the steps for busy and error. beginSetup makes the draft, completeSetup ends
 * the setup, and cancelSetup drops it on the way out.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { announce } from '#passwords/screens/parts/announce.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { bold } from '#passwords/screens/parts/bold.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { useTask } from '#passwords/screens/parts/useTask.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { PasskeyUnavailableError } from '#passwords/session/errors.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

import { ConfirmStep, KitStep, PhraseStep } from './SetupSteps.tsx'
import { useAccessT } from './texts.ts'
import { PinPair, UnlockMethodRows } from './UnlockChoiceFields.tsx'
import { useProtection, useUnlockChoice } from './useUnlockChoice.ts'

type SecondPart = 'wallet' | 'phrase'

export function SetupScreen({ onCancel }: { onCancel: () => void }) {
  const { controller, state, platform } = useKovra()
  const t = useAccessT()
  const common = useCommonT()
  const task = useTask()
  const choice = useUnlockChoice()
  const [step, setStep] = useState<'choose' | 'kit' | 'phrase' | 'confirm'>('choose')
  // Starts at 'wallet' even on a platform without one, so each reader of this value also checks
  // platform.wallet.
  const [second, setSecond] = useState<SecondPart>('wallet')
  const [stopped, setStopped] = useState(false)
  const { draft } = state
  // A draft that is gone while a later step is open means the setup was ended from elsewhere, such
  // as by a lock. The screen then starts over and says so. While a task runs it waits, since the
  // draft may change before the task has ended.
  if (!draft && step !== 'choose' && !task.busy) {
    setStep('choose')
    setStopped(true)
  }

  // The steps share one task, so an error from the last step would otherwise show up in the next.
  const go = (next: typeof step) => {
    task.setError(undefined)
    setStep(next)
  }
  const explain = (error: unknown) => {
    if (!(error instanceof PasskeyUnavailableError)) return kovraErrorText(error)
    // The next press of the button then makes the vault without a passkey, and the returned text
    // tells the user why the choice has changed.
    choice.setMethod('device')
    return t('setup.useDevice', { reason: kovraErrorText(error) })
  }
  const begin = () => {
    if (choice.fault) return task.setError(choice.fault)
    setStopped(false)
    task.run(async () => {
      // Without a wallet, secondFactor is undefined whatever second holds. The step changes only
      // after this call succeeds, so a failure leaves the user on the choices with the error.
      await controller.beginSetup({ ...choice.request, secondFactor: platform.wallet && second })
      setStep('kit')
    }, explain)
  }
  // Sets no step afterwards: KovraApp replaces this screen when the phase becomes 'unlocked'.
  const finish = () => task.run(() => controller.completeSetup())
  const leave = () => {
    // Only a lock ends a setup that still waits for its keys.
    if (task.busy) controller.lock()
    // Announced only if a setup was really cancelled and its kit already saved, because that kit
    // will open nothing. The draft here is the one from this render, so kitSaved can still be read
    // after the cancel.
    if (controller.cancelSetup() && draft?.kitSaved) announce(t('kit.void'), 'alert')
    onCancel()
  }
  const cancel = (
    <BigButton variant="plain" onClick={leave}>
      {common('act.cancel')}
    </BigButton>
  )

  // A draft without words has no phrase to confirm, so the kit is its only step and the button
  // finishes the setup directly.
  if (draft && step === 'kit')
    return (
      <KitStep draft={draft} task={task} cancel={cancel} onNext={draft.words ? () => go('phrase') : finish} />
    )
  if (draft?.words && step === 'phrase')
    return (
      <PhraseStep words={draft.words} cancel={cancel} onBack={() => go('kit')} onNext={() => go('confirm')} />
    )
  if (draft && step === 'confirm')
    return (
      <ConfirmStep draft={draft} task={task} cancel={cancel} onBack={() => go('phrase')} onNext={finish} />
    )
  return (
    <>
      <Heading>{t('setup.title')}</Heading>
      <Plan second={second} />
      <UnlockMethodRows choice={choice} />
      {platform.wallet && (
        <Section title={t('setup.second')}>
          <RadioRows
            label={t('setup.second')}
            rows={[
              {
                id: 'wallet',
                name: t('setup.second.wallet'),
                note: localizeKovraText(platform.wallet.label),
              },
              { id: 'phrase', name: t('setup.second.phrase') },
            ]}
            chosen={second}
            onChoose={setSecond}
          />
        </Section>
      )}
      <PinPair choice={choice} />
      {stopped && (
        <Banner kind="info" title={t('setup.stopped')}>
          {t('setup.stopped.text')}
        </Banner>
      )}
      <ErrorLine error={task.error} />
      <Footer>
        <BigButton type="submit" busy={task.busy} onClick={begin}>
          {t(!task.busy ? 'setup.make' : choice.method === 'passkey' ? 'waitingForPasskey' : 'setup.making')}
        </BigButton>
        {cancel}
      </Footer>
    </>
  )
}

function Plan({ second }: { second: SecondPart }) {
  const { state, platform } = useKovra()
  const t = useAccessT()
  const kept = useProtection()
  // Both have to hold, or a platform without a wallet would get the wallet text from the default
  // choice.
  const wallet = second === 'wallet' && platform.wallet
  return (
    <ol className="kovra-plan z-text">
      <li>{bold(state.passkeysSupported ? t('setup.everyday.either') : t('setup.everyday.device', kept))}</li>
      <li>
        {bold(
          wallet
            ? t('setup.parts.wallet', { label: localizeKovraText(wallet.label) })
            : t('setup.parts.phrase'),
        )}
      </li>
    </ol>
  )
}
