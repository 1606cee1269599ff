import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { useRun } from '#app/ui/useRun.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'

import { KeyInput } from './KeyInput.tsx'
import { quillaneFromText } from './quillane.ts'
import { useKeysT } from './texts.ts'

/** Asks for the offline key of a balance. `accept` says whether it is the right one. */
export function QuillaneUnlock({
  accept,
  busy = false,
}: {
  accept: (keys: ConfidentialKeys) => boolean | Promise<boolean>
  busy?: boolean
}) {
  const t = useKeysT()
  const [text, setText] = useState('')
  const [problem, setProblem] = useState<string>()
  const checking = useRun()
  const isBusy = busy || checking.busy
  const open = async () => {
    try {
      if (await accept(quillaneFromText(text))) setText('')
      else setProblem(t('keys.wrongQuillane'))
    } catch (error) {
      setProblem(humanizeError(error))
    }
  }
  return (
    <div className="z-stack">
      <p className="z-text">{t('keys.unlockIntro')}</p>
      <KeyInput
        value={text}
        onChange={(typed) => {
          setProblem(undefined)
          setText(typed)
        }}
        placeholder="quillane1-…"
        disabled={isBusy}
        error={problem}
      />
      <BigButton busy={isBusy} disabled={text.trim() === ''} onClick={() => void checking.run(open)}>
        {t('keys.open')}
      </BigButton>
    </div>
  )
}
