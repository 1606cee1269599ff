/*
 * Draws lending, liquidity and trading positions from sample figures, each in several conditions.
 * `healthWith` turns a debt into what a gauge shows, and both the overview gauge and `Loan` use
 * it, so the health before and after a loan comes from one formula. `Loan` keeps the typed amounts
 * and works out the new health on each render. `Range` draws the same liquidity position at a
 * price inside its range, at one above it and with no price.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Figures } from '#app/ui/Figures.tsx'
import { Money } from '#app/ui/Money.tsx'
import { PairMark } from '#app/ui/PairMark.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { ActionField } from '#app/ui/trade/ActionField.tsx'
import { type Health, HealthGauge } from '#app/ui/trade/HealthGauge.tsx'
import { HeldRows } from '#app/ui/trade/HeldRows.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import { RangeBar } from '#app/ui/trade/RangeBar.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'

const nothing = () => undefined
/**
 * The captions of the two gauge ends. They must agree with the scale in `healthWith`, where a
 * factor of 1 gives 0 percent and 3 gives 100.
 */
const ends = ['Liquidation at 1.0', '3.0+'] as const

/**
 * Turns a debt into the gauge's text, fill and tone. A debt of 3,150 gives 6741 / 3150 = 2.14, a
 * fill of 57 percent and `good`; 6,400 gives 1.05, under 3 percent and `bad`. The fill is not
 * limited here, so a factor above 3 yields more than 100. The tone goes by the unrounded factor:
 * 1.497 reads as 1.50 but is still `wait`.
 */
function healthWith(debt: number): Health {
  // A debt of zero would make this Infinity, so the "No debt" gauge is given its values by hand
  // instead.
  const factor = 6741 / debt
  return {
    text: factor.toFixed(2),
    percent: (factor - 1) * 50,
    tone: factor < 1.1 ? 'bad' : factor < 1.5 ? 'wait' : 'good',
  }
}

export function Positions() {
  // Holding one symbol, and not a flag for each row, means that opening one loan closes the other.
  // Closing the open one leaves undefined.
  const [open, setOpen] = useState<string | undefined>('USDC')
  return (
    <Panel wide label="Positions">
      <PanelBar title="Positions" onClose={nothing} />
      <Columns>
        <>
          <Pane>
            <HealthGauge label="Health" health={healthWith(3150)} ends={ends} />
            <Figures figures={{ Collateral: '$8,420.00', Debt: '$3,150.00', 'Can borrow': '$3,165.00' }} />
          </Pane>
          <Rows>
            {['USDC', 'ETH'].map((symbol) => (
              <UnfoldRow
                key={symbol}
                mark={<TokenIcon symbol={symbol} />}
                name={symbol}
                note="You owe 3,150"
                value="5.84%"
                under="up to 3,165"
                open={open === symbol}
                onToggle={(opens) => setOpen(opens ? symbol : undefined)}
              >
                <Loan symbol={symbol} />
              </UnfoldRow>
            ))}
          </Rows>
        </>
        <>
          <Range now={3864} />
          <Range now={4700} />
          <Range now={undefined} />
        </>
        <>
          <HeldRows className="z-cols">
            <PositionCard
              label="NVDA, long"
              head={{
                name: (
                  <>
                    NVDA <Tag tone="good">Long</Tag>
                  </>
                ),
                note: '8.2 · $1,527.66 · 5× isolated',
                value: <Money tone="good">+$39.77</Money>,
                under: '+13.4%',
              }}
              figures={{
                Entry: '181.45',
                Mark: '186.30',
                Liquidation: '148.88',
                Margin: '$297.58',
                Funding: '−$0.84',
              }}
              actions={<Button intent="ghost">Close position</Button>}
            />
            <PositionCard
              label="TSLA, short"
              head={{
                name: (
                  <>
                    TSLA <Tag tone="bad">Short</Tag>
                  </>
                ),
                value: <Money tone="bad">−$9.10</Money>,
                under: 'As of 14:02',
                stale: true,
              }}
              actions={
                <Button intent="ghost" busy>
                  Closing…
                </Button>
              }
            />
          </HeldRows>
          <Pane>
            <HealthGauge label="Close to liquidation" health={healthWith(6400)} />
            <HealthGauge label="No debt" health={{ text: '∞', percent: 100 }} />
            <HealthGauge label="Unreadable" health={undefined} ends={ends} />
          </Pane>
        </>
      </Columns>
    </Panel>
  )
}

/**
 * The borrow and repay forms of one coin, with the health the loan would leave. Amounts are kept
 * as the text typed and turned into numbers only where they are compared or added.
 */
function Loan({ symbol }: { symbol: string }) {
  // Starts at an amount that already shows a warning: 3,150 + 1,500 = 4,650 gives a factor of
  // 1.45, which is `wait`, so the action is marked risky. Up to 1,344 it would stay `good`.
  const [borrow, setBorrow] = useState('1500')
  const [repay, setRepay] = useState('')
  // An empty field counts as 0, and text that is no number gives NaN, which `|| 0` also turns into
  // 0. In both cases the gauge shows today's health and not NaN. Only the borrow field feeds this;
  // an amount to repay does not move it.
  const after = healthWith(3150 + (Number(borrow) || 0))
  // The limit itself is allowed: the error appears above 3,165, so the amount filled in by `onMax`
  // raises none. Comparing NaN with 0 is false, so `ready` is off for text that is no number.
  return (
    <>
      <ActionField
        label={`Borrow ${symbol}`}
        value={borrow}
        onChange={setBorrow}
        onMax={() => setBorrow('3165')}
        verb="Borrow"
        onAct={nothing}
        ready={Number(borrow) > 0}
        risky={after.tone !== 'good'}
        error={Number(borrow) > 3165 && 'You can borrow up to 3,165.'}
      />
      <HealthGauge label="Health afterwards" health={healthWith(3150)} after={after} />
      <ActionField
        label={`Repay ${symbol}`}
        value={repay}
        onChange={setRepay}
        onMax={() => setRepay('3150')}
        verb="Repay"
        onAct={nothing}
        ready={Number(repay) > 0}
        note="Enter an amount to repay."
      />
    </>
  )
}

/**
 * Draws the position for one current price. Without a price it shows no tag and no marker for now,
 * and Collect is disabled.
 */
function Range({ now }: { now: number | undefined }) {
  // Prices are whole numbers of hundred-thousandths, and the text is made by putting `0.0` in
  // front: 3864 reads as 0.03864. This holds for four digits only; 900 would read as 0.0900.
  const point = (at: number, before = '') => ({ at, text: `${before}0.0${at}` })
  // 3864 is below the upper end of 4444 and earns, 4700 is not. The check for undefined comes
  // first, so a missing price counts as not earning. The 4444 here must match the `upper` point
  // below.
  const inRange = now !== undefined && now < 4444
  return (
    <PositionCard
      label="MON / USDC"
      head={{
        mark: <PairMark base={{ symbol: 'MON' }} quote={{ symbol: 'USDC' }} />,
        name: 'MON / USDC',
        note: '0.3% · #1284',
        value: now && <Tag tone={inRange ? 'good' : 'bad'}>{inRange ? 'Earning' : 'Not earning'}</Tag>,
      }}
      gauge={
        <RangeBar
          lower={point(3284)}
          upper={point(4444)}
          now={now ? point(now, 'Now ') : undefined}
          inRange={inRange}
        />
      }
      actions={['Collect', 'Add', 'Remove'].map((verb) => (
        <Button key={verb} intent="ghost" disabled={verb === 'Collect' && !inRange}>
          {verb}
        </Button>
      ))}
    />
  )
}
