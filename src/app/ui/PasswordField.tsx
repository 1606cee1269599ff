import { useCommonT } from '#app/i18n/common.ts'

import { TextField, type TextFieldProps } from './TextField.tsx'

/** Without a label its placeholder names it. */
export function PasswordField({
  managed = 'off',
  label,
  hideLabel = !label,
  ...field
}: Pick<TextFieldProps, 'value' | 'onChange'> &
  Partial<
    Pick<TextFieldProps, 'label' | 'hideLabel' | 'error' | 'note' | 'placeholder' | 'onEnter' | 'onPaste'>
  > & {
    /** What a password manager may do here: nothing, fill in one that it has, or make one up. */
    managed?: 'off' | 'current-password' | 'new-password'
    autoFocus?: boolean
    disabled?: boolean
  }) {
  const t = useCommonT()
  return (
    <TextField
      {...field}
      label={label ?? field.placeholder ?? t('common.password')}
      hideLabel={hideLabel}
      type="password"
      autoComplete={managed}
    />
  )
}
