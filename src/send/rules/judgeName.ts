import { type Acquaintance, type Person, plainName, whoIs } from '#app/contacts/people.ts'
import { normalizeForLookalike } from '#lib/format/lookalike.ts'
import { shortAddress } from '#lib/format/address.ts'
import { outsideWords, speaksAsUs } from '#lib/format/speaksAsUs.ts'

/** Whom a name has led to. */
export interface NamedPerson {
  /** As it was typed or is shown. */
  readonly name: string
  /** What stays behind it: the address that their messages or their listing belong to. */
  readonly owner: string
}

/** As whom a screen shows them. */
export const shownName = ({ name, owner }: NamedPerson): string => outsideWords(name) || shortAddress(owner)

export type NameCode = 'asWallet' | 'lookalikeName' | 'namesake' | 'newName' | 'newPerson'

export interface NameNote {
  readonly code: NameCode
  /** With whom they may be mixed up, as that one is called. */
  readonly known?: string
  /** Everybody who is called so. */
  readonly whose?: readonly Person[]
}

/** A number and a shortened address are nobody's choice. */
const isName = (name: string) => !/^(?:#\d+$|0x|st:)/i.test(name)

/** What there is to say before somebody is paid, or written to, who goes by a name. */
export function judgeName(
  { name, owner }: NamedPerson,
  people: readonly Person[],
  to: 'pay' | 'write' = 'pay',
): readonly NameNote[] {
  const them = whoIs(owner, people)
  const is = (...ways: Acquaintance[]) => ways.some((way) => them?.how.has(way))
  if (is('own')) return []
  const isMet = is('saved', 'verified', 'paid') || (to === 'write' && is('written'))
  const isNew = !isMet && !is('written')
  if (!isName(name)) return isNew && to === 'pay' ? [{ code: 'newPerson' }] : []

  // Whoever was known first is the one that others imitate. But who was only let in may have come before the friend did.
  const isEarlier = ({ since, how }: Person) =>
    since < (them?.since ?? Infinity) || (isNew && (how.has('saved') || how.has('verified')))
  const earlier = people.filter((one) => one !== them && isEarlier(one))
  const [called, reads] = [plainName(name), asItReads(name)]
  const namesake = whoseNameIs((known) => plainName(known) === called, earlier)
  const lookalike = namesake ? undefined : whoseNameIs((known) => passesFor(reads, asItReads(known)), earlier)
  return [
    ...(speaksAsUs(name) && !is('saved') ? [{ code: 'asWallet' } as const] : []),
    ...(namesake && !isMet ? [{ code: 'namesake', ...namesake } as const] : []),
    ...(lookalike && !is('saved', 'verified') ? [{ code: 'lookalikeName', ...lookalike } as const] : []),
    // Of somebody else's name it is said already that anybody can take it.
    ...(isNew && !namesake ? [{ code: 'newName' } as const] : []),
  ]
}

function whoseNameIs(isIt: (name: string) => boolean, people: readonly Person[]) {
  const whose = people.filter(({ names }) => names.some(isIt))
  const known = whose[0]?.names.find(isIt)
  return known === undefined ? undefined : { known, whose }
}

const asItReads = (name: string) => normalizeForLookalike(plainName(name))

/** An l is also taken for an i, but nobody takes Ilsa for Lisa. */
const passesFor = (name: string, known: string) =>
  name === known.replaceAll('i', (letter, at: number) => (name[at] === 'l' ? 'l' : letter))
