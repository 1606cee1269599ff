import { SecretText } from '#app/ui/SecretText.tsx'

import { SecretCopyButton } from './SecretCopyButton.tsx'
import { useRevealT } from './texts.ts'

/** One key: its name as text, the key as a drawing, and a copy that leaves the clipboard again. */
export function SecretRow({ label, value }: { label: string; value: string }) {
  const t = useRevealT()
  return (
    <div className="z-secret-row">
      <header>
        <h3 className="z-name">{label}</h3>
        <SecretCopyButton value={value} />
      </header>
      <SecretText
        className="z-mono"
        text={value}
        // Who writes words down must see where one ends.
        wrap={value.includes(' ') ? 'words' : 'anywhere'}
        label={t('secret.aria', { label })}
      />
    </div>
  )
}
