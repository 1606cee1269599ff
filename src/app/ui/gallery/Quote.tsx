/*
 * Draws the check before a swap: the amount, the receiver, warnings, facts, a choice of route and
 * a confirm button with a countdown. Three pieces of state drive it: the chosen route, the consent
 * to the loss and the moment the quote runs out. The amounts at the top are fixed and do not
 * follow the chosen route.
 */
import { useState } from 'react'

import { AmountLead } from '#app/ui/AmountLead.tsx'
import { BeforeAfter } from '#app/ui/BeforeAfter.tsx'
import { CoinMark } from '#app/ui/CoinMark.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Party } from '#app/ui/Party.tsx'
import { QuoteCountdown } from '#app/ui/QuoteCountdown.tsx'
import { RadioRows } from '#app/ui/RadioRows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'

const nothing = () => undefined
/**
 * `chosen` is matched with these ids, so they must be distinct. The second row's `under` is its
 * distance from the first: 2.645902 − 2.648214 = −0.002312. The last row shows a route without an
 * offer, so it has no value and is disabled.
 */
const routes = [
  {
    id: 'relay',
    name: (
      <>
        Relay <Tag>Most</Tag>
      </>
    ),
    note: '~12s · $2.31 in fees',
    value: '2.648214 SOL',
    under: '≈ $497.33',
  },
  {
    id: 'lifi',
    name: 'LI.FI',
    note: '~45s · $2.64 in fees',
    value: '2.645902 SOL',
    under: <Money tone="bad">−0.002312</Money>,
  },
  { id: 'debridge', name: 'deBridge', note: 'No answer', disabled: true },
]

/** The parts of a review. In the app `ActionSheet` puts them together. */
export function Quote() {
  // Must start as the id of a row that can be chosen. The confirm button receives it too, through
  // `about`.
  const [route, setRoute] = useState('relay')
  // Confirming stays disabled until the box in the warning is ticked. Choosing another route does
  // not untick it.
  const [agreed, setAgreed] = useState(false)
  // The function form fixes the deadline on the first render, 40 seconds ahead. Worked out in the
  // body, it would move forward with each new render, for instance when a route is chosen.
  const [untilMs] = useState(() => Date.now() + 40_000)
  return (
    <Panel label="Check and swap">
      <PanelBar title="Check and swap" small onBack={nothing} onClose={nothing} />
      <AmountLead
        label="You receive"
        mark={<CoinMark symbol="SOL" chainId="solana" />}
        amount="2.648214"
        symbol="SOL"
        note="≈ $497.33 · on Solana"
      />
      <Party label="To" name="sam.sol" address="7xKXtg2CW87d97TXJSDpbD5jBkheTqA83TZRuJosgAsU" />
      <WarningBox
        tone="bad"
        title="You would lose 12.4% of the value"
        agree={{ text: 'Swap anyway', checked: agreed, onChange: setAgreed }}
      >
        The market for this coin is thin; a smaller amount loses less.
      </WarningBox>
      <WarningBox tone="info">It arrives on another network.</WarningBox>
      <Facts
        facts={{
          'You pay': (
            <>
              500 USDC<small>≈ $499.85</small>
            </>
          ),
          Health: <BeforeAfter before="2.14" after="1.45" tone="wait" />,
          'Service fee': '$2.00',
        }}
      />
      <Section title="3 routes">
        <RadioRows label="Routes" rows={routes} chosen={route} onChoose={setRoute} />
      </Section>
      <Footer note={<QuoteCountdown untilMs={untilMs} />}>
        <ConfirmButton about={[route]} disabled={!agreed}>
          Swap 500 USDC
        </ConfirmButton>
      </Footer>
    </Panel>
  )
}
