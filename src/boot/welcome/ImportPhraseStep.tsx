import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { SecretInput } from '#app/ui/SecretInput.tsx'
import { Title } from '#app/ui/Title.tsx'
import { phraseWords } from '#keyring/core/phraseWords.ts'

import { useStepT } from './stepTexts.ts'

export function ImportPhraseStep({ onStaged, onBack }: { onStaged: () => void; onBack: () => void }) {
  const t = useStepT()
  const common = useCommonT()
  const { error, clearError, stageImport } = useWalletStore()
  const [phrase, setPhrase] = useState('')
  const [checking, setChecking] = useState(false)
  const enough = phraseWords(phrase).length >= 12
  const submit = async () => {
    if (!enough || checking) return
    setChecking(true)
    // A refusal stands in the store.
    await stageImport(phrase).then(onStaged, () => setChecking(false))
  }
  return (
    <PageShell narrow>
      <Title text={t('import.body')}>{t('import.title')}</Title>
      <SecretInput
        purpose="secret"
        value={phrase}
        onChange={(text) => {
          clearError()
          setPhrase(text)
        }}
        placeholder={t('import.placeholder')}
        onEnter={() => void submit()}
      />
      {error !== null && <Notice tone="bad">{error}</Notice>}
      <Footer note={enough ? '\u00a0' : t('import.short')}>
        <BigButton disabled={!enough} busy={checking} onClick={() => void submit()}>
          {common('act.continue')}
        </BigButton>
        <BigButton variant="plain" onClick={onBack}>
          {common('act.back')}
        </BigButton>
      </Footer>
    </PageShell>
  )
}
