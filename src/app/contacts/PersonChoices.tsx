import { Choices } from '#app/ui/Choices.tsx'
import { Face } from '#app/ui/Face.tsx'

import { shortContactAddress } from './contact.ts'
import { faceOf, type Person } from './people.ts'
import { useContactsT } from './texts.ts'

/** Whoever can be meant by a typed name, with what tells them apart. */
export function PersonChoices({
  people,
  onChoose,
}: {
  people: readonly Person[]
  onChoose: (person: Person) => void
}) {
  const t = useContactsT()
  const apart = useTellApart()
  return (
    <Choices
      label={t('book.who')}
      choices={people.map((person, id) => ({
        id,
        text: [person.names[0], apart(person)].filter(Boolean).join(' · '),
        mark: <Face {...faceOf(person)} size={24} />,
      }))}
      chosen={undefined}
      onChoose={(id) => {
        const person = people[id]
        if (person) onChoose(person)
      }}
    />
  )
}

/** Beside a name that somebody else may have as well. */
export function useTellApart(): (person: Person) => string {
  const t = useContactsT()
  return ({ contacts: [contact], how }) => {
    if (how.has('verified')) return t('book.verified')
    if (contact) return shortContactAddress(contact.address)
    return t(how.has('written') ? 'book.written' : how.has('paid') ? 'book.paid' : 'book.heard')
  }
}
