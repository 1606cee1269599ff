/*
 * Gathers the password manager and the contacts in one labelled list. The first row leaves through
 * the host's callback, while the second opens a panel that this section mounts itself. Only the
 * first depends on the host.
 */
import { useState } from 'react'

import { AddressBookPanel } from '#app/contacts/AddressBookPanel.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import type { SectionProps } from '#security/settings/SectionProps.ts'
import { useSettingsT } from '#security/settings/texts.ts'

/** What the wallet remembers for its owner. */
export function SavedSection({ onOpenPasswords }: SectionProps) {
  // Without `onOpenPasswords` just that row is dropped. The list stays, because the contacts row
  // needs nothing from the host.
  const t = useSettingsT()
  // Lives here and not in the host, so the open panel is gone once this section is unmounted.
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
      {contacts && <AddressBookPanel onClose={() => showContacts(false)} />}
    </section>
  )
}
