import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { findPerson, isOneOfSeveral, type KnownPerson } from '#app/contacts/people.ts'
import { nameKind } from '#chains/names/nameKind.ts'
import { isAddressWithEnding } from '#core/chains/addressClass.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

/** A typed name means a contact with an address of this network. An address means itself, whatever a contact is called. */
export function findSaved(to: string, people: readonly KnownPerson[], kind: ChainDescriptor['kind']) {
  if (nameKind(to) || isContactAddress(kind, to) || isAddressWithEnding(to)) return undefined
  const contacts = people.filter(({ how, address }) => how === 'saved' && isContactAddress(kind, address))
  const found = findPerson(to, contacts)
  return found && { ...found, isOneOfSeveral: isOneOfSeveral(found, contacts) }
}
