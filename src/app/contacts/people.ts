// Whom the wallet knows by a name: saved contacts, those one writes with, and who was paid under a name. A name that
// anybody can take is only as good as the address behind it.

import type { Contact } from './contact.ts'

export interface KnownPerson {
  /** What stays behind the names: a contact's address, or the one that somebody's messages and private payments belong to. */
  readonly address: string
  readonly names: readonly string[]
  /** In milliseconds. Missing in older records of payments. */
  readonly since?: number | undefined
  readonly how: Acquaintance
}

export type Acquaintance =
  | 'own'
  | 'saved'
  /** The safety number was compared in person. */
  | 'verified'
  | 'paid'
  /** The person has looked them up and written first. */
  | 'written'
  /** They wrote first, and were let in. */
  | 'heard'

export const savedPeople = (
  contacts: readonly Pick<Contact, 'label' | 'address' | 'createdAt'>[],
): KnownPerson[] =>
  contacts.map(({ label, address, createdAt }) => ({
    address,
    names: [label],
    since: createdAt,
    how: 'saved',
  }))

/** A name without what people leave out: its "@", its ending, blanks and hyphens. */
export const plainName = (name: string): string =>
  name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/^@|\.(?:eth|sol|near)$|[-_.\s]/g, '')

/** Whom somebody means who types a name without "@": a saved contact before anybody else. */
export function findPerson(typed: string, people: readonly KnownPerson[]): KnownPerson | undefined {
  const wanted = plainName(typed)
  const meant = people.filter(({ names }) => names.some((name) => plainName(name) === wanted))
  return wanted === '' ? undefined : (meant.find(({ how }) => how === 'saved') ?? meant[0])
}
