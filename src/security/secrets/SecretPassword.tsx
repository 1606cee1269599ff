import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Say } from '#app/ui/Say.tsx'

import type { useSecret } from './useSecret.ts'

/** What stands before a secret: a field for the wallet's password, or nothing where a passkey answers. */
export function SecretPassword({
  of: { byPasskey, field },
  placeholder,
  onEnter,
}: {
  of: Pick<ReturnType<typeof useSecret>, 'byPasskey' | 'field'>
  placeholder: string
  onEnter?: () => void
}) {
  if (byPasskey) return field.error && <Say tone="bad">{field.error}</Say>
  return <PasswordField {...field} autoFocus placeholder={placeholder} onEnter={onEnter} />
}
