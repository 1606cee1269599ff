import { BigButton } from '#app/ui/BigButton.tsx'
import { End } from '#app/ui/End.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { RecoveryPhraseGrid } from '#app/ui/RecoveryPhraseGrid.tsx'
import { Say } from '#app/ui/Say.tsx'
import { Title } from '#app/ui/Title.tsx'

import { useStepT } from './stepTexts.ts'

/** The words of a new wallet, to be written down. With a passkey they are the way back when it is lost. */
export function PhraseStep({
  words,
  hasPasskey,
  onWritten,
}: {
  words: readonly string[]
  hasPasskey: boolean
  onWritten: () => void
}) {
  const t = useStepT()
  return (
    <PageShell narrow>
      <p className="z-note">{t('phrase.eyebrow')}</p>
      <Title text={t(hasPasskey ? 'phrase.bodyPasskey' : 'phrase.body')}>
        {t('phrase.title', { count: words.length })}
      </Title>
      <RecoveryPhraseGrid words={words} />
      <Say icon="eye">{t('phrase.look')}</Say>
      <End>
        <BigButton onClick={onWritten}>{t('phrase.wrote')}</BigButton>
      </End>
    </PageShell>
  )
}
