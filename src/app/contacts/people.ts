// Whom the wallet knows. One entry is one person, with every address that is known to be theirs, and all screens ask two
// questions: whom a typed name means (`whomMeans`), and who an address is (`whoIs`). A name that anybody can take is only
// as good as the address behind it.

import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { withoutAccents } from '#lib/format/lookalike.ts'
import { groupBy } from '#lib/groupBy.ts'

import type { Contact, Tie } from './contact.ts'

export type Acquaintance =
  | 'own'
  | 'saved'
  /** The safety number was compared in person. */
  | 'verified'
  /** The person has looked them up and written first. */
  | 'written'
  | 'paid'
  /** They wrote first, and were let in. */
  | 'heard'
  /** A payment to them has begun, and not arrived yet: their address has a name, but that makes nobody known. */
  | 'tried'

/** What one of the wallet's lists tells of somebody. */
export interface Known {
  /** Known to be theirs, and not only said to be. */
  readonly addresses: readonly string[]
  readonly names: readonly string[]
  /** In milliseconds. */
  readonly since?: number | undefined
  readonly how: Acquaintance
  readonly contact?: Contact
  /** Where they get messages, and what a private payment is found by. */
  readonly mail?: string
}

export interface Person {
  /** The first is what every screen calls them. */
  readonly names: readonly string[]
  /** As `normalizeRecipient` writes them. */
  readonly addresses: readonly string[]
  /** With the addresses that are paid openly. */
  readonly contacts: readonly Contact[]
  /** As `Known` has it, the latest first. */
  readonly mail: readonly string[]
  readonly how: ReadonlySet<Acquaintance>
  /** Infinite for those whom nobody can imitate yet. */
  readonly since: number
}

export function savedPeople(contacts: readonly Contact[]): Known[] {
  const called = groupBy(contacts, ({ label }) => asWritten(label))
  return [...called.values()].flatMap((namesakes) => {
    // One friend has one address on each network. Two with the same name on the same network are two people.
    const isOne = new Set(namesakes.map(({ kind }) => kind)).size === namesakes.length
    const shared = namesakes.map(({ address }) => address)
    return namesakes.flatMap((contact) => [
      contactAsKnown(contact, isOne ? shared : [contact.address]),
      ...(contact.tied ?? []).map((tie) => tieAsKnown(contact, tie)),
    ])
  })
}

const contactAsKnown = (contact: Contact, addresses: readonly string[]): Known => ({
  addresses,
  names: [contact.label],
  since: contact.createdAt,
  how: 'saved',
  contact,
})

const tieAsKnown = ({ address, createdAt }: Contact, tie: Tie): Known => ({
  addresses: [address, tie.address],
  names: [tie.name],
  since: createdAt,
  how: 'saved',
  ...(/^[@#]/.test(tie.name) && { mail: tie.address }),
})

/** Whatever tells of the same address tells of the same person. */
export function peopleOf(known: readonly Known[]): readonly Person[] {
  const told = new Map<string, Told>()
  for (const one of known) {
    const addresses = one.addresses.map(normalizeRecipient)
    const others = new Set(addresses.flatMap((address) => told.get(address) ?? []))
    const [same = { addresses: [], known: [] }] = others
    others.delete(same)
    for (const { addresses: more, known: also } of [{ addresses, known: [one] }, ...others]) {
      same.known.push(...also)
      for (const address of more) {
        if (told.get(address) !== same) same.addresses.push(address)
        told.set(address, same)
      }
    }
  }
  return [...new Set(told.values())].map(personOf)
}

interface Told {
  readonly addresses: string[]
  readonly known: Known[]
}

const BEST: readonly Acquaintance[] = ['saved', 'own', 'verified', 'written', 'heard', 'paid', 'tried']

function personOf({ addresses, known }: Told): Person {
  const best = known.toSorted((one, other) => BEST.indexOf(one.how) - BEST.indexOf(other.how))
  const latest = known.toSorted((one, other) => (other.since ?? 0) - (one.since ?? 0))
  return {
    names: [...new Set(best.flatMap(({ names }) => names))],
    addresses,
    contacts: best.flatMap(({ contact }) => contact ?? []),
    mail: [...new Set(latest.flatMap(({ mail }) => mail ?? []))],
    how: new Set(best.map(({ how }) => how)),
    since: Math.min(...known.map(({ since = Infinity }) => since)),
  }
}

/** Nobody where the wallet doesn't know whose it is. */
export function whoIs(address: string, people: readonly Person[]): Person | undefined {
  const wanted = normalizeRecipient(address)
  return people.find(({ addresses }) => addresses.includes(wanted))
}

export const nameOf = (address: string, people: readonly Person[]): string | undefined =>
  whoIs(address, people)?.names[0]

/** The same on every screen. */
export const faceOf = ({ names, contacts, mail, addresses }: Person): { name: string; seed: string } => ({
  name: names[0] ?? '',
  seed: contacts[0]?.address ?? mail[0] ?? addresses[0] ?? '',
})

/**
 * Everybody who can be meant by a typed name; of several, the person chooses. Whom they have saved or compared in person
 * comes before whom they have written to or paid, and that one before whoever wrote to them.
 */
export function whomMeans(typed: string, people: readonly Person[]): readonly Person[] {
  const wanted = plainName(typed)
  if (wanted === '' || isPublicName(typed)) return []
  const isCalledSo = ({ names }: Person) => names.some((name) => asWritten(name) === asWritten(typed))
  const called = people.filter((one) =>
    // Somebody else may have the same name with another ending.
    ENDING.test(typed.trim()) ? isCalledSo(one) : one.names.some((name) => plainName(name) === wanted),
  )
  const ranks = RANKS.map((ways) => called.filter(({ how }) => ways.some((way) => how.has(way))))
  const meant = ranks.find(({ length }) => length > 0) ?? []
  // A public name never has the heart that a contact may have.
  const isPublic = ({ how }: Person) => how.has('verified') && !how.has('saved')
  const exact = meant.filter((one) => !isPublic(one) && isCalledSo(one))
  return exact.length > 0 ? meant.filter((one) => isPublic(one) || exact.includes(one)) : meant
}

const RANKS: readonly (readonly Acquaintance[])[] = [['saved', 'verified'], ['written', 'paid'], ['heard']]

const ENDING = /\.(?:eth|sol|near)$/i

/** A name without what people leave out: its "@", its ending, accents, blanks, hyphens and hearts. */
export function plainName(name: string): string {
  const written = withoutAccents(asWritten(name)).replace(ENDING, '')
  // Some names are hearts alone.
  return written.replace(/[^\p{L}\p{M}\p{N}#]|\p{Variation_Selector}/gu, '') || written
}

/** Also as keyboards for Chinese, Japanese and Korean write it. */
export const isPublicName = (typed: string): boolean => /^\s*[@＠]\S/.test(typed)

const asWritten = (name: string) => name.normalize('NFKC').trim().toLowerCase().replace(/^@/, '')
