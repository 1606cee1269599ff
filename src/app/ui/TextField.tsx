import type { ClipboardEventHandler, HTMLInputAutoCompleteAttribute, ReactNode } from 'react'

import { Field, type FieldProps } from './Field.tsx'
import { Icon } from './Icon.tsx'
import type { IconName } from './icons.ts'
import { onEnterKey } from './onEnterKey.ts'

export interface TextFieldProps extends FieldProps {
  value: string
  onChange: (text: string) => void
  placeholder?: string
  onEnter?: (() => void) | undefined
  onPaste?: ClipboardEventHandler<HTMLInputElement>
  /** The person went on to something else, or pressed Enter: the moment to keep what stands in a setting. */
  onLeave?: (() => void) | undefined
  icon?: IconName
  /** Stands at the end of the field: a coin, a paste button, a unit. */
  after?: ReactNode
  /** Addresses, keys and codes: even letters, no corrections, no capitals. */
  code?: boolean
  /** No corrections and no capitals, in ordinary letters: a search. */
  verbatim?: boolean
  type?: 'text' | 'email' | 'url' | 'search' | 'tel' | 'password'
  inputMode?: 'text' | 'decimal' | 'numeric' | 'search' | 'email' | 'url'
  autoComplete?: HTMLInputAutoCompleteAttribute
  autoFocus?: boolean
  disabled?: boolean
  readOnly?: boolean
  maxLength?: number
  /** The id of a `datalist` with suggestions. */
  list?: string
}

export function TextField({
  label,
  hideLabel,
  error,
  note,
  value,
  onChange,
  placeholder,
  onEnter,
  onLeave,
  icon,
  after,
  code = false,
  verbatim = code,
  type = 'text',
  inputMode,
  autoComplete = 'off',
  ...rest
}: TextFieldProps) {
  return (
    <Field label={label} hideLabel={hideLabel ?? false} error={error} note={note}>
      {(link) => (
        <div className="z-input">
          {icon && <Icon name={icon} />}
          <input
            {...link}
            {...rest}
            className={code ? 'z-mono' : undefined}
            type={type}
            inputMode={inputMode}
            autoComplete={autoComplete}
            {...(verbatim && { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false })}
            value={value}
            placeholder={placeholder}
            onChange={(event) => onChange(event.target.value)}
            onKeyDown={onEnterKey(onEnter ?? onLeave)}
            onBlur={onLeave}
          />
          {after}
        </div>
      )}
    </Field>
  )
}
