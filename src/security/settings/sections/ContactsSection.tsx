/*
 * Offers a row that opens the address book, which is drawn inside this section and closes itself
 * through `onClose`.
 */
import { useState } from 'react'

import { AddressBookPanel } from '#app/contacts/AddressBookPanel.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSettingsT } from '#security/settings/texts.ts'

export function ContactsSection() {
  const t = useSettingsT()
  // The panel is mounted only while this is true, so each opening starts with fresh panel state.
  const [shown, show] = useState(false)
  return (
    <Section title={t('sec.addressBook')}>
      <Rows>
        <Row bare icon="friends" name={t('addressBook.saved')} go onClick={() => show(true)} />
      </Rows>
      {shown && <AddressBookPanel onClose={() => show(false)} />}
    </Section>
  )
}
