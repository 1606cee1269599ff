import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { End } from '#app/ui/End.tsx'
import { Face } from '#app/ui/Face.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { shortAddress } from '#lib/format/address.ts'

import type { SimpleBridge } from '#simple/bridge.ts'
import type { OpenSheet, SimpleSheet } from '#simple/sheets/sheet.ts'
import { useFriendsT } from './texts.ts'

/** The people that money goes to and comes from. */
export function Friends({ bridge, openSheet }: { bridge: SimpleBridge; openSheet: OpenSheet }) {
  const t = useFriendsT()
  const contacts = useAddressBookStore((book) => book.contacts)
  const { name, evmAddress } = bridge.account
  const open = (sheet: SimpleSheet) => {
    haptic()
    openSheet(sheet)
  }
  return (
    <div className="simple-friends">
      <h1 className="z-title">{t('fr.title')}</h1>
      <Rows>
        <Row
          mark={<Face name={name} seed={evmAddress} />}
          name={t('fr.yourCard')}
          note={t('fr.shareAddr')}
          go
          onClick={() => open({ k: 'mycard' })}
        />
      </Rows>
      {contacts.length > 0 ? (
        <Section title={t('fr.saved')}>
          <Rows>
            {contacts.map(({ id, label, address, note }) => (
              <Row
                key={id}
                mark={<Face name={label} seed={address} />}
                name={label}
                note={note || shortAddress(address, 8, 4)}
                go={t('fr.pay')}
                onClick={() => open({ k: 'send', who: address, label })}
              />
            ))}
          </Rows>
        </Section>
      ) : (
        <p className="z-note">{t('fr.none')}</p>
      )}
      <End>
        <BigButton onClick={() => open({ k: 'send' })}>{t('fr.paySomeone')}</BigButton>
      </End>
    </div>
  )
}
