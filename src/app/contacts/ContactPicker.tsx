import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Face } from '#app/ui/Face.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Title } from '#app/ui/Title.tsx'

import { type Contact, type ContactKind, shortContactAddress } from './contact.ts'
import { contactKindName } from './contactKinds.ts'
import { useContactsT } from './texts.ts'
import { useAddressBookStore } from './useAddressBookStore.ts'

/** Asks which contact of one kind is meant. */
export function ContactPicker({
  kind,
  onPick,
  onClose,
}: {
  kind: ContactKind
  onPick: (contact: Contact) => void
  onClose: () => void
}) {
  const t = useContactsT()
  const contacts = useAddressBookStore((book) => book.contacts).filter((one) => one.kind === kind)
  return (
    <BottomSheet label={t('book.pick')} onClose={onClose}>
      <Title text={contacts.length === 0 && t('book.noneOfKind', { kind: contactKindName(kind) })}>
        {t('book.pick')}
      </Title>
      {contacts.length > 0 && (
        <Rows>
          {contacts.map((contact) => (
            <Row
              key={contact.id}
              mark={<Face name={contact.label} seed={contact.address} />}
              name={contact.label}
              note={<span className="z-mono">{shortContactAddress(contact.address)}</span>}
              onClick={() => onPick(contact)}
            />
          ))}
        </Rows>
      )}
    </BottomSheet>
  )
}
