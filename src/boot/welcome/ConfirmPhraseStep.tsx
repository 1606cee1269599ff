import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { SecretText } from '#app/ui/SecretText.tsx'
import { Title } from '#app/ui/Title.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { phraseQuiz, quizState } from './phraseQuiz.ts'
import { useStepT } from './stepTexts.ts'

/** The choices are drawn, so that no other app can read them from the page. */
export function ConfirmPhraseStep({
  words,
  onDone,
  onBack,
}: {
  words: readonly string[]
  /** May take a while: a wallet from a passkey is made right then. */
  onDone: () => Promise<void>
  onBack: () => void
}) {
  const t = useStepT()
  const common = useCommonT()
  const [quiz] = useState(() => phraseQuiz(words))
  const [answers, setAnswers] = useState<ReadonlyMap<number, string>>(new Map())
  const state = quizState(words, quiz, answers)
  const failure = useWalletStore((wallet) => wallet.error)
  // A failure stands in the store.
  const { busy, run } = useRun({ onError: () => undefined })
  return (
    <PageShell narrow>
      <Title text={t('confirm.body')}>{t('confirm.title')}</Title>
      {quiz.map(({ position, choices }) => (
        <fieldset key={position} className="z-field">
          <legend>{t('confirm.wordN', { n: position + 1 })}</legend>
          <div className="z-chips z-chips--fill">
            {choices.map((word, at) => (
              <button
                key={word}
                className="z-chip"
                type="button"
                aria-pressed={answers.get(position) === word}
                onClick={() => setAnswers(new Map(answers).set(position, word))}
              >
                <SecretText
                  text={word}
                  label={t('confirm.choiceHidden', { n: at + 1, word: position + 1 })}
                  align="center"
                />
              </button>
            ))}
          </div>
        </fieldset>
      ))}
      {state === 'wrong' && <Notice tone="bad">{t('confirm.wrong')}</Notice>}
      {failure !== null && <Notice tone="bad">{failure}</Notice>}
      <Footer>
        <BigButton disabled={state !== 'right'} busy={busy} onClick={() => void run(onDone)}>
          {busy ? t('pw.encrypting') : common('act.continue')}
        </BigButton>
        {/* It stands where "I wrote them down" was: a double tap there must not come back. */}
        <ConfirmButton about={[]} variant="plain" disabled={busy} onClick={onBack}>
          {t('confirm.showAgain')}
        </ConfirmButton>
      </Footer>
    </PageShell>
  )
}
