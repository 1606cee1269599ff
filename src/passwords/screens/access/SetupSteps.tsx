/*
 * The three steps that follow once a setup draft exists: keep the kit, write down the words, and
 * type one of them back. The steps hold no position of their own; they call onNext and onBack, and
 * SetupScreen decides what comes next. Saving the kit and checking the word go through the
 * controller, and the saved mark comes back in the draft. A draft without words uses the first
 * step alone.
 */
import { type ReactNode, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import { RecoveryPhraseGrid } from '#app/ui/RecoveryPhraseGrid.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { Banner } from '#passwords/screens/parts/Banner.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'
import { type Task, useTask } from '#passwords/screens/parts/useTask.ts'
import type { SetupView } from '#passwords/session/KovraState.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

import { useAccessT } from './texts.ts'

interface StepProps {
  draft: SetupView
  /**
   * The task of SetupScreen, which also runs completeSetup, so the last step can show its progress
   * and its error.
   */
  task: Task
  cancel: ReactNode
  onNext: () => void
}

/**
 * The way on stays closed until the draft says kitSaved, which the user can reach by saving the
 * file or by ticking that the kit is kept. Once set, the tick can't be taken back here.
 */
export function KitStep({ draft, task, cancel, onNext }: StepProps) {
  const { controller } = useKovra()
  const t = useAccessT()
  const common = useCommonT()
  // Separate from the parent's task, so a running download doesn't make the next button look busy.
  // Its error is hidden once the kit counts as saved, and an error of the parent's task goes
  // first.
  const saving = useTask()
  const { words, kitCode, kitSaved, walletLabel, hasOther } = draft
  const save = () =>
    saving.run(async () => {
      // A save can end with false instead of an exception, which the task would not report as an
      // error, so the text is set by hand.
      if (!(await controller.saveKit())) saving.setError(t('kit.unsaved'))
    })
  return (
    <>
      {hasOther && (
        <Banner kind="warn" title={t('other.title')}>
          {t('other.text')}
        </Banner>
      )}
      <div className="kovra-kit z-group">
        <p className="z-note">{t('step', { at: 1, of: words ? 3 : 1 })}</p>
        <Heading text={t(words ? 'kit.text.phrase' : 'kit.text.wallet')}>{t('kit.title')}</Heading>
        <div className="kovra-beside-code">
          <QrCode paper text={kitCode} label={t('kit.qr')} />
          <div className="z-group">
            <BigButton
              variant={kitSaved ? 'ghost' : 'primary'}
              icon="download"
              busy={saving.busy}
              onClick={save}
            >
              {t('kit.save')}
            </BigButton>
            <div role="status">{kitSaved && <Notice tone="good">{t('kit.saved')}</Notice>}</div>
            <Check checked={kitSaved} disabled={kitSaved} onChange={() => controller.acknowledgeKit()}>
              {t('kit.kept')}
            </Check>
          </div>
        </div>
        <More title={t('kit.asText')}>
          <p className="z-mono kovra-whole" translate="no">
            {kitCode}
          </p>
        </More>
        {walletLabel && (
          <p className="z-note">{t('kit.noWords', { label: localizeKovraText(walletLabel) })}</p>
        )}
      </div>
      <ErrorLine error={task.error ?? (kitSaved ? undefined : saving.error)} />
      <Footer>
        <BigButton disabled={!kitSaved} busy={task.busy} onClick={onNext}>
          {words ? common('act.next') : t(task.busy ? 'setup.saving' : 'kit.finish')}
        </BigButton>
        {cancel}
      </Footer>
    </>
  )
}

/**
 * Going on checks nothing here; the next step asks for one of the words. Going back leads to the
 * kit, which stays marked as saved in the draft.
 */
export function PhraseStep({
  words,
  cancel,
  onBack,
  onNext,
}: Pick<StepProps, 'cancel' | 'onNext'> & { words: readonly string[]; onBack: () => void }) {
  const t = useAccessT()
  const common = useCommonT()
  return (
    <>
      <p className="z-note">{t('step', { at: 2, of: 3 })}</p>
      <Heading text={t('phrase.text')}>{t('phrase.title')}</Heading>
      <div role="group" aria-label={t('phrase.label')}>
        <RecoveryPhraseGrid words={words} />
      </div>
      <Footer>
        <BigButton onClick={onNext}>{t('phrase.written')}</BigButton>
        <BigButton variant="ghost" onClick={onBack}>
          {common('act.back')}
        </BigButton>
        {cancel}
      </Footer>
    </>
  )
}

/**
 * The last step of a setup with words. A right word leads straight to onNext, which finishes the
 * setup, so this button shows the progress of the saving too.
 */
export function ConfirmStep({ draft, task, cancel, onBack, onNext }: StepProps & { onBack: () => void }) {
  const { controller } = useKovra()
  const t = useAccessT()
  // Local to this step, so looking at the words again and coming back starts with an empty field.
  const [typed, setTyped] = useState('')
  // The index counts from 0 and people count from 1: a confirmIndex of 4 asks for word 5.
  const asked = { n: draft.confirmIndex + 1 }
  const isBlank = typed.trim() === ''
  // The check gives its answer at once, without a task. A wrong word puts its error in the shared
  // task, which shows it at the field, and the typed text stays to be corrected.
  const confirm = () => (controller.confirmWord(typed) ? onNext() : task.setError(t('confirm.wrong', asked)))
  return (
    <>
      <p className="z-note">{t('step', { at: 3, of: 3 })}</p>
      <Heading>{t('confirm.title')}</Heading>
      <TextField
        label={t('confirm.field', asked)}
        note={t('confirm.hint')}
        error={task.error}
        autoFocus
        verbatim
        value={typed}
        onChange={setTyped}
      />
      <Footer>
        <BigButton type="submit" disabled={isBlank} busy={task.busy} onClick={confirm}>
          {t(task.busy ? 'setup.saving' : 'confirm.do')}
        </BigButton>
        <BigButton variant="ghost" disabled={task.busy} onClick={onBack}>
          {t('confirm.again')}
        </BigButton>
        {cancel}
      </Footer>
    </>
  )
}
