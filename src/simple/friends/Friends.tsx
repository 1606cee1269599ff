import { ContactList } from '#app/contacts/ContactList.tsx'
import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { AccountFace } from '#app/ui/AccountFace.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Face } from '#app/ui/Face.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { Messages } from '#messaging/screens/Messages.tsx'
import { useMailHandle } from '#messaging/screens/useMailHandle.ts'
import { coinFor } from '#send/steps/coinFor.ts'
import { sendWay } from '#simple/send/sendWay.ts'
import type { TabProps } from '#simple/sheets/sheet.ts'
import { follow, type Way } from '#simple/way.ts'
import { useFriendsT } from './texts.ts'

export function Friends({ bridge, groups, openSheet }: TabProps) {
  const t = useFriendsT()
  const contacts = useAddressBookStore((book) => book.contacts)
  const handle = useMailHandle(bridge.account)
  const go = (way: Way) => {
    haptic()
    follow(way, bridge, openSheet)
  }
  const pay = (who: string, label: string) => {
    const holdings = [...groups.cash, ...groups.crypto].flatMap(({ holding }) => holding ?? [])
    const coin = coinFor(who, holdings)
    if (coin === undefined) return go(sendWay(groups, { who, label }))
    if (typeof coin === 'object' && coin.holding) return go({ to: 'holdingSend', holding: coin.holding, who })
    // It says what is missing.
    go({ to: 'sheet', sheet: { k: 'send', who, label } })
  }
  return (
    <div className="simple-friends">
      <h1 className="z-title">{t('fr.title')}</h1>
      <Rows>
        <Row
          mark={<AccountFace account={bridge.account} />}
          name={handle === undefined ? '…' : handle === null ? t('fr.yourCard') : `@${handle}`}
          note={t(handle ? 'fr.shareHandle' : 'fr.shareAddr')}
          go
          onClick={() => go({ to: 'sheet', sheet: { k: 'mycard' } })}
        />
      </Rows>
      <div className="z-group">
        <BigButton onClick={() => go(sendWay(groups))}>{t('fr.paySomeone')}</BigButton>
        <BigButton variant="ghost" onClick={() => go({ to: 'sheet', sheet: { k: 'request' } })}>
          {t('fr.request')}
        </BigButton>
      </div>
      {contacts.length > 0 ? (
        <Section title={t('fr.saved')}>
          <ContactList contacts={contacts}>
            {({ id, label, address, note }) => (
              <Row
                key={id}
                mark={<Face name={label} seed={address} />}
                name={label}
                note={note || shortAddress(address, 8, 4)}
                go={t('fr.pay')}
                onClick={() => pay(address, label)}
              />
            )}
          </ContactList>
        </Section>
      ) : (
        <p className="z-note">{t('fr.none')}</p>
      )}
      {bridge.has('mail') && <Messages account={bridge.account} />}
    </div>
  )
}
