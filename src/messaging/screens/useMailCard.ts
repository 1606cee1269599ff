import { useCallback } from 'react'

import { mailContactCard } from '#messaging/identity/mailContactCard.ts'
import { mailerOf } from '#messaging/mailerOf.ts'

import { useMailRead } from './useMailRead.ts'

/** Undefined while it loads; null without published keys, or when they can't be read. */
export function useMailCard(account: {
  id: string
}): { text: string; handle: string | null } | null | undefined {
  const mailer = mailerOf(account)
  const read = useCallback(() => mailContactCard(mailer), [mailer])
  const { value, error } = useMailRead(read, { live: true })
  return value ?? (error ? null : undefined)
}
