import { useCallback } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { mailIdentityStatus } from '#messaging/identity/mailIdentity.ts'
import { mailerOf } from '#messaging/mailerOf.ts'

import { useMailRead } from './useMailRead.ts'

/** Undefined while it loads; null without a handle, or when it can't be read. */
export function useMailHandle(account: { id: string }): string | null | undefined {
  const mailer = mailerOf(account)
  const { value, error } = useMailRead(
    useCallback(() => mailIdentityStatus(mailer), [mailer]),
    { live: true },
  )
  const rotation = useSettingsStore(({ mail }) => mail.rotation)
  if (value) return value.rotation === rotation ? value.handle : null
  return error ? null : undefined
}
