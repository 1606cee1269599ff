import { SecretText } from './SecretText.tsx'
import { useSecretT } from './secretTexts.ts'

/** The numbers are text, the words are drawn. */
export function RecoveryPhraseGrid({ words }: { words: readonly string[] }) {
  const t = useSecretT()
  return (
    <ol className="z-words" aria-label={t('secret.gridLabel')}>
      {words.map((word, at) => (
        <li key={at}>
          <i>{at + 1}</i>
          <SecretText text={word} label={t('secret.word', { n: at + 1 })} />
        </li>
      ))}
    </ol>
  )
}
