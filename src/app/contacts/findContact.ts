import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'

import type { Contact, ContactKind } from './contact.ts'

export function findContact(
  contacts: readonly Contact[],
  address: string,
  /** Any by default. */
  kind?: ContactKind,
): Contact | undefined {
  const wanted = normalizeRecipient(address)
  return contacts.find((one) => (!kind || one.kind === kind) && normalizeRecipient(one.address) === wanted)
}
