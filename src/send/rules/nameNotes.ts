import type { KnownPerson } from '#app/contacts/people.ts'
import type { PartyNote } from '#app/ui/flow/PartyNotes.tsx'

import { judgeName, type NameCode, type NamedPerson } from './judgeName.ts'
import { weightOf } from './recipientRules.ts'
import type { useRecipientT } from './texts.ts'

/** Where somebody is written to, and no payment is reviewed. */
export function nameNotes(
  t: ReturnType<typeof useRecipientT>,
  person: NamedPerson,
  people: readonly KnownPerson[],
): readonly (Pick<PartyNote, 'tone'> & { code: NameCode; text: string })[] {
  return judgeName(person, people, 'write').map(({ code, known = '' }) => ({
    code,
    tone: weightOf(code) === 'bad' ? 'bad' : 'info',
    text: t(`recipient.${code === 'newName' ? 'publicName' : code}`, { name: person.name, known }),
  }))
}
