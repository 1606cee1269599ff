/*
 * Puts together the wallet's start page from fixed data: the account and search on top, the total
 * over a halo, the strip of actions, two suggestions and the latest activity. It holds no state
 * and its handlers do nothing, so the page looks the same after any press. It serves to judge how
 * the pieces sit together, not how each one behaves.
 */
import { AccountFace } from '#app/ui/AccountFace.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import { Money } from '#app/ui/Money.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Total } from '#app/ui/Total.tsx'

/**
 * Shared by every control on the page, which makes them look pressable without leading anywhere.
 */
const nothing = () => undefined

/**
 * Only "Add" is lit, so the strip shows one leading action among five quiet ones. In the activity,
 * the payment on its way is marked as running and has a plain amount, while the one received wraps
 * its amount in Money with the good tone. Both amounts carry their sign in the text itself, so a
 * changed sample needs its sign typed in too.
 */
export function Home() {
  return (
    <PageShell>
      <header className="z-bar">
        <AccountFace account={{ kind: 'hd', name: 'Mara', id: 'mara', evmAddress: '' }} />
        <IconButton icon="search" label="Search" raised onClick={nothing} />
      </header>
      <section className="z-over-halo">
        <Halo size={300} behind className="z-halo--corner" />
        <Total>$12,480.36</Total>
        <p className="z-total-line">
          <span>
            <Money tone="good">▲ 2.14%</Money> today
          </span>
        </p>
      </section>
      <ActionStrip
        label="What to do"
        keys={[
          { id: 'add', icon: 'plus', text: 'Add', onClick: nothing, lit: true },
          { id: 'send', icon: 'send', text: 'Send', onClick: nothing },
          { id: 'request', icon: 'request', text: 'Request', onClick: nothing },
          { id: 'withdraw', icon: 'withdraw', text: 'Withdraw', onClick: nothing },
          { id: 'trade', icon: 'trade', text: 'Trade', onClick: nothing },
          { id: 'loops', icon: 'loop', text: 'Loops', onClick: nothing },
        ]}
      />
      <Rows>
        <Row
          icon="sprout"
          name="1,240 USDC is resting"
          note="It could earn about $50 a year."
          go="Earn"
          onClick={nothing}
        />
        <Row icon="lock" name="Private balance" note="Nobody can look it up." go="Open" onClick={nothing} />
      </Rows>
      <Section title="Activity" aside={<Money>$12,480.36</Money>}>
        <Rows>
          <Row
            icon="send"
            name="To Mira"
            note="On its way, about 2 seconds"
            value="−$50.00"
            under="now"
            running
            onClick={nothing}
          />
          <Row
            icon="request"
            name="From Jonas Lindqvist"
            note="“Concert tickets”"
            value={<Money tone="good">+$120.00</Money>}
            under="yesterday"
            onClick={nothing}
          />
        </Rows>
      </Section>
    </PageShell>
  )
}
