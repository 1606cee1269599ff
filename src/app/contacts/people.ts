// Whom the wallet knows by a name: saved contacts, those one writes with, and who was paid under a name. A name that
// anybody can take is only as good as the address behind it.

import { withoutAccents } from '#lib/format/lookalike.ts'

import type { Contact } from './contact.ts'

export interface KnownPerson {
  /** What stays behind the names: a contact's address, or the one that somebody's messages and private payments belong to. */
  readonly address: string
  readonly names: readonly string[]
  /** In milliseconds. The own names have none. */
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

/** A name without what people leave out: its "@", its ending, accents, blanks, hyphens and hearts. */
export function plainName(name: string): string {
  const written = withoutAccents(asWritten(name)).replace(/\.(?:eth|sol|near)$/, '')
  // Some names are hearts alone.
  return written.replace(/[^\p{L}\p{M}\p{N}#]|\p{Variation_Selector}/gu, '') || written
}

/** Also as keyboards for Chinese, Japanese and Korean write it. */
export const isPublicName = (typed: string): boolean => /^\s*[@＠]\S/.test(typed)

const asWritten = (name: string) => name.normalize('NFKC').trim().toLowerCase().replace(/^@/, '')

/**
 * Whom somebody means who types a name without "@": a saved contact before anybody else, then whoever is called just so,
 * then whoever was known first.
 */
export function findPerson(typed: string, people: readonly KnownPerson[]): KnownPerson | undefined {
  const wanted = plainName(typed)
  if (wanted === '' || isPublicName(typed)) return undefined
  const isCalledSo = (name: string) => asWritten(name) === asWritten(typed)
  const distance = ({ how, names }: KnownPerson) =>
    (how === 'saved' ? 0 : 2) + (names.some(isCalledSo) ? 0 : 1)
  return people
    .filter(({ names }) => names.some((name) => plainName(name) === wanted))
    .toSorted((a, b) => distance(a) - distance(b) || (a.since ?? 0) - (b.since ?? 0))[0]
}

/** Whether another contact is called the same, so that the name doesn't tell whom to pay. */
export const isOneOfSeveral = (person: KnownPerson, people: readonly KnownPerson[]): boolean =>
  people.some(
    ({ how, names, address }) =>
      how === 'saved' &&
      person.how === 'saved' &&
      address.toLowerCase() !== person.address.toLowerCase() &&
      asWritten(names[0] ?? '') === asWritten(person.names[0] ?? ''),
  )
