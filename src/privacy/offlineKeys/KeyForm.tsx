/*
 * Holds the typed key and the last problem, and passes the text to the open callback through
 * useRun. Whatever open throws becomes the message under the field, so callers refuse a key by
 * throwing.
 */
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { KeyInput } from './KeyInput.tsx'

/** Takes an offline key and opens something with it. The field forgets a key that worked; why another didn't stands there. */
export function KeyForm({
  placeholder,
  button,
  busy = false,
  open,
}: {
  placeholder: string
  button: string
  busy?: boolean
  open: (text: string) => Promise<void>
}) {
  const [text, setText] = useState('')
  const [problem, setProblem] = useState<string>()
  // After a failure the text stays, so that a typing mistake can be corrected in place.
  const opening = useRun({
    onSuccess: () => setText(''),
    onError: (error) => setProblem(humanizeError(error)),
  })
  const isBusy = busy || opening.busy
  return (
    <>
      <KeyInput
        value={text}
        onChange={(typed) => {
          // The old message belonged to the old text, so it goes at the first change.
          setProblem(undefined)
          setText(typed)
        }}
        placeholder={placeholder}
        disabled={isBusy}
        error={problem}
      />
      <BigButton
        busy={isBusy}
        disabled={text.trim() === ''}
        onClick={() => void opening.run(() => open(text))}
      >
        {button}
      </BigButton>
    </>
  )
}
