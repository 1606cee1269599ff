import { Button } from '#app/ui/Button.tsx'
import { copySecretText } from '#app/ui/copySecretText.ts'
import { useCopied } from '#app/ui/useCopied.ts'

import { useRevealT } from './texts.ts'

export function SecretCopyButton({ value }: { value: string }) {
  const t = useRevealT()
  const { copied, press } = useCopied(() => copySecretText(value))
  return (
    <Button intent="ghost" icon="copy" onClick={press}>
      {copied ? t('secret.copied') : t('secret.copy')}
    </Button>
  )
}
