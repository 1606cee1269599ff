import { keyring } from '#keyring/client/keyring.ts'

import { type Mailer, createMailer } from './Mailer.ts'

const mailers = new Map<string, Mailer>()

/** On the page's key ring. The same object for the same account, so that effects can depend on it. */
export function mailerOf({ id }: { id: string }): Mailer {
  const mailer = mailers.get(id) ?? createMailer(id, keyring)
  mailers.set(id, mailer)
  return mailer
}
