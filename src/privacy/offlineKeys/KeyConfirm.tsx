/*
 * Compares what is typed with the expected key on each render, and unlocks the button when the two
 * agree.
 */
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'

import { KeyInput } from './KeyInput.tsx'
import { normalizeKeyText } from './normalizeKeyText.ts'
import { useKeysT } from './texts.ts'

/** Goes on only once the key has come back, which proves that it was saved. */
export function KeyConfirm({
  expected,
  placeholder,
  onOk,
}: {
  expected: string
  placeholder: string
  onOk: () => void
}) {
  const t = useKeysT()
  const [text, setText] = useState('')
  const typed = normalizeKeyText(text)
  // Both sides are normalised, so capitals, spaces and line breaks don't count, and a key typed in
  // the groups of its card still matches. Nothing typed yet reads as waiting, not as a mismatch.
  const matches = typed === normalizeKeyText(expected)
  return (
    <div className="z-stack">
      <p className="z-text">{t('keys.confirmHint')}</p>
      <KeyInput value={text} onChange={setText} placeholder={placeholder} />
      <BigButton disabled={!matches} onClick={onOk}>
        {t(matches ? 'keys.matches' : typed ? 'keys.noMatch' : 'keys.waiting')}
      </BigButton>
    </div>
  )
}
