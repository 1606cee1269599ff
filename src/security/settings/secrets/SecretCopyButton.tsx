/*
 * Copies a secret and confirms it on the button for a moment. The result of copySecretText goes
 * straight into `copied`, which picks the label, and an effect takes the confirmation back after a
 * delay.
 */
import { useEffect, useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { copySecretText } from '#app/ui/copySecretText.ts'

import { useRevealT } from './texts.ts'

/**
 * Milliseconds that the confirmation stays on the button.
 */
const SAID_MS = 1200

/**
 * `value` is read at the click, so the button copies what the latest render was given.
 */
export function SecretCopyButton({ value }: { value: string }) {
  const t = useRevealT()
  const [copied, setCopied] = useState(false)
  // Runs when `copied` changes. A second successful copy within the 1200 ms sets true over true,
  // which restarts nothing: the label returns 1200 ms after the first.
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), SAID_MS)
    // Stops the timer when the button is unmounted early, for example because the keys are hidden
    // right after copying.
    return () => clearTimeout(timer)
  }, [copied])
  return (
    <Button intent="ghost" icon="copy" onClick={() => void copySecretText(value).then(setCopied)}>
      {copied ? t('secret.copied') : t('secret.copy')}
    </Button>
  )
}
