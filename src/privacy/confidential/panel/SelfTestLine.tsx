/*
 * Offers a version's self-test as a link inside a sentence and reports in the same paragraph how
 * long it took or why it failed.
 */
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { useRun } from '#app/ui/useRun.ts'
import type { ConfidentialVersion } from '#privacy/confidential/ConfidentialVersion.ts'

import { useConfT } from './texts.ts'

export function SelfTestLine({ selfTest }: Pick<ConfidentialVersion, 'selfTest'>) {
  const t = useConfT()
  // Keeps the last outcome during a new run, when the busy text merely covers it.
  const [result, setResult] = useState<string>()
  const trying = useRun()
  const attempt = async () => {
    try {
      const { ms } = await selfTest()
      // 2345 ms reads as 2.3 seconds.
      setResult(t('conf.check.ok', { seconds: (ms / 1000).toFixed(1) }))
    } catch (error) {
      setResult(t('conf.check.fail', { error: humanizeError(error) }))
    }
  }
  return (
    <p className="z-text" aria-live="polite">
      {renderRichText(t('conf.check.line'), {
        a: (words) => <LinkButton onClick={() => void trying.run(attempt)}>{words}</LinkButton>,
      })}{' '}
      {trying.busy ? t('conf.check.busy') : result}
    </p>
  )
}
