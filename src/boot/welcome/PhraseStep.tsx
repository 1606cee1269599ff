import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { RecoveryPhraseGrid } from '#app/ui/RecoveryPhraseGrid.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Title } from '#app/ui/Title.tsx'
import { useCopyNotice } from '#security/passkeys/useCopyNotice.ts'

import { useStepT } from './stepTexts.ts'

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
  const { withIt } = useBiometricWords()
  const copyNotice = useCopyNotice()
  return (
    <PageShell narrow>
      <p className="z-note">{t('phrase.eyebrow')}</p>
      <Title text={hasPasskey ? t('phrase.bodyPasskey', { withIt }) : t('phrase.body')}>
        {t('phrase.title', { count: words.length })}
      </Title>
      <RecoveryPhraseGrid words={words} />
      <Notice icon="eye">{t('phrase.look')}</Notice>
      {hasPasskey && copyNotice && <Notice icon="touch">{copyNotice}</Notice>}
      <Footer>
        <BigButton onClick={onWritten}>{t('phrase.wrote')}</BigButton>
      </Footer>
    </PageShell>
  )
}
