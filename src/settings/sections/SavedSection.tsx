import { lazy, useState } from 'react'

import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import type { SectionProps } from '#settings/SectionProps.ts'
import { useSettingsT } from '#settings/texts.ts'

import { Overlay } from './Overlay.tsx'

const AddressBookPanel = lazy(() =>
  import('#app/contacts/AddressBookPanel.tsx').then((file) => ({ default: file.AddressBookPanel })),
)

/** What the wallet remembers for its owner. */
export function SavedSection({ onOpenPasswords }: SectionProps) {
  const t = useSettingsT()
  const [contacts, showContacts] = useState(false)
  return (
    <section>
      <Rows label={t('sec.saved')}>
        {onOpenPasswords && (
          <Row
            bare
            icon="lock"
            name={t('passwords.label')}
            note={t('passwords.note')}
            go
            onClick={onOpenPasswords}
          />
        )}
        <Row bare icon="friends" name={t('addressBook.saved')} go onClick={() => showContacts(true)} />
      </Rows>
      {contacts && (
        <Overlay label={t('addressBook.saved')}>
          <AddressBookPanel onClose={() => showContacts(false)} />
        </Overlay>
      )}
    </section>
  )
}
