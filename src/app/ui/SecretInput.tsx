import { useState, type ClipboardEvent } from 'react'

import { Field, type FieldProps } from './Field.tsx'
import { onEnterKey } from './onEnterKey.ts'
import { SecretText } from './SecretText.tsx'
import { useSecretT } from './secretTexts.ts'
import { type Purpose, useTyped } from './useTyped.ts'
import type { SecretWrap } from './wrapSecretLines.ts'

/** Takes a code, or with the purpose "secret" a phrase or a private key. "Show" draws what was typed under the field, which itself stays covered. */
export function SecretInput({
  value,
  onChange,
  placeholder,
  className,
  onEnter,
  wrap = 'words',
  label,
  error,
  note,
  autoFocus,
  disabled,
  purpose = 'text',
}: Partial<FieldProps> & {
  value: string
  onChange: (text: string) => void
  placeholder?: string
  className?: string
  onEnter?: (() => void) | undefined
  wrap?: SecretWrap
  autoFocus?: boolean
  disabled?: boolean
  purpose?: Purpose
}) {
  const t = useSecretT()
  const [shown, setShown] = useState(false)
  const typed = useTyped(value, onChange, { purpose })
  const entered = typed.input.value.trim()
  return (
    <Field
      label={label ?? placeholder ?? t('secret.hidden')}
      hideLabel={!label}
      error={typed.error ?? error}
      note={note}
    >
      {(link) => (
        <>
          <div className="z-input">
            <input
              {...link}
              className={className}
              type="password"
              data-secret=""
              autoComplete="off"
              autoCorrect="off"
              autoCapitalize="none"
              spellCheck={false}
              {...typed.input}
              placeholder={placeholder}
              autoFocus={autoFocus}
              disabled={disabled}
              onPaste={(event) => pasteLines(event, typed.take)}
              onKeyDown={onEnterKey(onEnter)}
            />
            <button
              className="z-chip z-chip--in"
              type="button"
              aria-pressed={shown}
              onClick={() => setShown(!shown)}
            >
              {t(shown ? 'secret.hide' : 'secret.show')}
            </button>
          </div>
          {shown && entered && (
            <div className="z-shown z-mono">
              <SecretText text={entered} wrap={wrap} label={t('secret.entered')} />
            </div>
          )}
        </>
      )}
    </Field>
  )
}

/** A field of one line drops line breaks and would join the words of a phrase that was kept as a list. */
function pasteLines(event: ClipboardEvent<HTMLInputElement>, onChange: (text: string) => void): void {
  const pasted = event.clipboardData.getData('text')
  if (!/[\r\n]/.test(pasted)) return
  event.preventDefault()
  const { value, selectionStart, selectionEnd } = event.currentTarget
  const words = pasted.trim().replace(/\s+/g, ' ')
  onChange(value.slice(0, selectionStart ?? value.length) + words + value.slice(selectionEnd ?? value.length))
}
