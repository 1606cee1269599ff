import { type Acquaintance, type KnownPerson, plainName } from '#app/contacts/people.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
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

export type NameCode = 'asWallet' | 'lookalikeName' | 'namesake' | 'newName'

export interface NameNote {
  readonly code: NameCode
  /** With whom they may be mixed up. */
  readonly known?: string
}

/** What there is to say before somebody is paid, or written to, who goes by a name. */
export function judgeName(
  { name, owner }: NamedPerson,
  people: readonly KnownPerson[],
  to: 'pay' | 'write' = 'pay',
): readonly NameNote[] {
  const them = normalizeRecipient(owner)
  const isThem = ({ address }: KnownPerson) => normalizeRecipient(address) === them
  const records = people.filter(isThem)
  const is = (...ways: Acquaintance[]) => records.some(({ how }) => ways.includes(how))
  if (is('own')) return []
  const isMet = is('saved', 'verified', 'paid') || (to === 'write' && is('written'))

  // Whoever was known first is the one that others imitate.
  const since = Math.min(...records.map((one) => one.since ?? Infinity))
  const earlier = people.filter((one) => !isThem(one) && (one.since ?? Infinity) < since)
  const taken = earlier.flatMap(({ names }) => names)
  const [called, reads] = [plainName(name), asItReads(name)]
  const namesake = taken.find((one) => plainName(one) === called)
  const lookalike = namesake ? undefined : taken.find((one) => passesFor(reads, asItReads(one)))
  return [
    ...(speaksAsUs(name) && !is('saved') ? [{ code: 'asWallet' } as const] : []),
    ...(namesake && !isMet ? [{ code: 'namesake', known: namesake } as const] : []),
    ...(lookalike && !is('saved', 'verified') ? [{ code: 'lookalikeName', known: lookalike } as const] : []),
    // Of somebody else's name it is said already that anybody can take it.
    ...(isMet || is('written') || namesake ? [] : [{ code: 'newName' } as const]),
  ]
}

const asItReads = (name: string) => normalizeForLookalike(plainName(name))

/** An l is also taken for an i, but nobody takes Ilsa for Lisa. */
const passesFor = (name: string, known: string) =>
  name === known.replaceAll('i', (letter, at: number) => (name[at] === 'l' ? 'l' : letter))
