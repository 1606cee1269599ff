import { useCommonT } from '#app/i18n/common.ts'

import { Field, type FieldProps } from './Field.tsx'
import { onEnterKey } from './onEnterKey.ts'

/** The wallet's password. Without a label its placeholder names it. Password managers may fill it. */
export function PasswordField({
  value,
  onChange,
  placeholder,
  onEnter,
  label,
  error,
  note,
  autoFocus,
  disabled,
}: Partial<FieldProps> & {
  value: string
  onChange: (text: string) => void
  placeholder?: string
  onEnter?: (() => void) | undefined
  autoFocus?: boolean
  disabled?: boolean
}) {
  const t = useCommonT()
  return (
    <Field label={label ?? placeholder ?? t('common.password')} hideLabel={!label} error={error} note={note}>
      {(link) => (
        <div className="z-input">
          <input
            {...link}
            type="password"
            autoComplete="off"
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
