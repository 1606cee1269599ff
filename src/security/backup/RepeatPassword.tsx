import { PasswordField } from '#app/ui/PasswordField.tsx'

import { useBackupT } from './texts.ts'

/** Under a new password: nobody has seen what was typed, and nobody can bring it back. */
export function RepeatPassword({
  of,
  value,
  onChange,
  onEnter,
}: {
  of: string
  value: string
  onChange: (value: string) => void
  onEnter?: (() => void) | undefined
}) {
  const t = useBackupT()
  return (
    <PasswordField
      managed="new-password"
      label={t('bf.repeat')}
      value={value}
      onChange={onChange}
      onEnter={onEnter}
      note={value !== '' && value !== of && t('bf.noMatch')}
    />
  )
}
