import { useCommonT } from '#app/i18n/common.ts'

import { Field, type FieldProps } from './Field.tsx'
import { onEnterKey } from './onEnterKey.ts'

/** Without a label its placeholder names it. */
export function PasswordField({
  value,
  onChange,
  placeholder,
  onEnter,
  managed = 'off',
  label,
  hideLabel = !label,
  error,
  note,
  autoFocus,
  disabled,
}: Partial<FieldProps> & {
  value: string
  onChange: (text: string) => void
  placeholder?: string
  onEnter?: (() => void) | undefined
  /** What a password manager may do here: nothing, fill in one that it has, or make one up. */
  managed?: 'off' | 'current-password' | 'new-password'
  autoFocus?: boolean
  disabled?: boolean
}) {
  const t = useCommonT()
  return (
    <Field
      label={label ?? placeholder ?? t('common.password')}
      hideLabel={hideLabel}
      error={error}
      note={note}
    >
      {(link) => (
        <div className="z-input">
          <input
            {...link}
            type="password"
            autoComplete={managed}
            value={value}
            placeholder={placeholder}
            autoFocus={autoFocus}
            disabled={disabled}
            onChange={(event) => onChange(event.target.value)}
            onKeyDown={onEnterKey(onEnter)}
          />
        </div>
      )}
    </Field>
  )
}
