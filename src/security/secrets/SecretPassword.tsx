import { PasswordField } from '#app/ui/PasswordField.tsx'
import { Notice } from '#app/ui/Notice.tsx'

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
  if (byPasskey) return field.error && <Notice tone="bad">{field.error}</Notice>
  return <PasswordField {...field} autoFocus placeholder={placeholder} onEnter={onEnter} />
}
