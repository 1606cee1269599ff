import type { Contact } from '#app/contacts/contact.ts'
import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { type Person, whomMeans } from '#app/contacts/people.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { nameKind } from '#chains/names/nameKind.ts'
import { isAddressWithEnding } from '#core/chains/addressClass.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

export interface Meant {
  /** Of several, the person has to choose. */
  readonly several: readonly Person[]
  /** The only one, with an address of this network. */
  readonly contact?: Contact | undefined
  /** The only one, where they have none here, but can be paid privately. */
  readonly friend?: Person | undefined
  readonly contactOf: (person: Person) => Contact | undefined
  readonly payPrivately: (person: Person) => void
}

/** Whom a typed name means in a field for addresses. An address means itself, whatever a contact is called. */
export function useMeant(
  typed: string,
  people: readonly Person[],
  kind: ChainDescriptor['kind'] | undefined,
): Meant {
  const panels = usePanels()
  const contactOf = ({ contacts }: Person) =>
    contacts.find(({ address }) => kind && isContactAddress(kind, address))
  const isItself =
    !kind || Boolean(nameKind(typed)) || isContactAddress(kind, typed) || isAddressWithEnding(typed)
  const isPayable = (person: Person) =>
    contactOf(person) !== undefined || (person.mail.length > 0 && panels.has('privatemonad'))
  const meant = isItself ? [] : whomMeans(typed, people).filter(isPayable)
  const [only] = meant.length === 1 ? meant : []
  const contact = only && contactOf(only)
  return {
    several: meant.length > 1 ? meant : [],
    contact,
    friend: contact ? undefined : only,
    contactOf,
    // A public name may be somebody else's by now.
    payPrivately: (person) => panels.open('privatemonad', { to: person.names[0] ?? '', person }),
  }
}
