import { type AccountRecords, createAccountStores } from '#app/storage/accountStores.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { withLock } from '#lib/withLock.ts'

import type { MailContact } from '#chains/mail/mailContact.ts'
import type { MailMessage, MailRequest, MailThread } from './mailRecords.ts'

interface MailRecords extends AccountRecords {
  contact: MailContact
  thread: MailThread
  message: MailMessage
  request: MailRequest
}

/** One account as the messenger works with it. */
export interface Mailer {
  readonly accountId: string
  readonly keyring: KeyringCalls
  readonly stores: ReturnType<typeof createAccountStores<MailRecords>>
  /** How long a post's receipt is waited for, before a later tick looks it up. */
  readonly receiptWaitMs: number
}

export function createMailer(accountId: string, keyring: KeyringCalls, receiptWaitMs = 20_000): Mailer {
  return { accountId, keyring, stores: createAccountStores<MailRecords>(keyring), receiptWaitMs }
}

/**
 * Each is held by one tab at a time. "records" guards every change of a session, thread or contact. "pass" and "post"
 * wait for the network, so they are never asked for under "records".
 */
export const mailLock = ({ accountId }: Mailer, work: 'records' | 'pass' | 'post'): string =>
  `zelvar-mail-${work}:${accountId}`

export const withMailRecords = <T>(mailer: Mailer, work: () => Promise<T>): Promise<T> =>
  withLock(mailLock(mailer, 'records'), work)

export const nowSeconds = (): number => Math.floor(Date.now() / 1000)
