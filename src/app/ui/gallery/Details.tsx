/*
 * Shows the smaller pieces of the interface and the states that are hard to reach in normal use:
 * stale totals, holdings with odd data, password strengths, addresses, drawings and failures. Most
 * samples are fed from the constants below, and two flags in Details decide whether the failing
 * screen and the panel are mounted. Broken throws on purpose, once inside an inline boundary that
 * is in place from the start and once inside a larger one that appears on request.
 */
import { useState, type ReactNode } from 'react'

import { passwordStrength } from '#app/settings/passwordStrength.ts'
import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BigLink } from '#app/ui/BigLink.tsx'
import { BrandBar } from '#app/ui/BrandBar.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { HoldingRow } from '#app/ui/HoldingRow.tsx'
import { LastKnown } from '#app/ui/LastKnown.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { MaskIcon } from '#app/ui/MaskIcon.tsx'
import { NavIcon } from '#app/ui/NavIcon.tsx'
import { NearIcon } from '#app/ui/NearIcon.tsx'
import { OnceKnown } from '#app/ui/OnceKnown.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { SkinBuddy } from '#app/ui/skins/SkinBuddy.tsx'
import { SteadyBox } from '#app/ui/SteadyBox.tsx'
import { StrengthMeter } from '#app/ui/StrengthMeter.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { Total } from '#app/ui/Total.tsx'

import { Cell } from './Cell.tsx'

/**
 * One value feeds the full text, the short text and the QR code, so the three can be checked
 * against each other.
 */
const address = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
/**
 * Samples of growing length, each run through passwordStrength to give one meter. The text is also
 * the React key, so two equal entries would clash.
 */
const passwords = [
  'short',
  'password1234',
  'river candle forest stone',
  'orbit lemon quiet harbor velvet drum',
  'orbit lemon quiet harbor velvet drum pilot sugar',
]
/**
 * Eight points rising from 177 to 205. SOL draws them as they are and ETH draws them backwards, to
 * go with its falling price. toReversed returns a new array; an in-place reverse would turn the
 * SOL line around as well, because both rows refer to this array.
 */
const week = [177, 181, 179, 184, 190, 188, 197, 205]
/**
 * "as const" keeps the names as literal types, so each tab reaches NavIcon as one of these six and
 * not as a plain string.
 */
const tabs = ['wallet', 'trade', 'messages', 'agent', 'nfts', 'settings'] as const
/**
 * Each entry covers another state: rising, falling and pinned, stale, and unchanged. The symbol is
 * taken out for the key, the name and the icon, and the remaining fields are spread onto
 * HoldingRow, so their names have to match its props. A change of null is kept apart from 0: MON
 * has no figure at all, while USDC has one that didn't move.
 */
const holdings = [
  { symbol: 'SOL', note: 'Solana · 23%', value: '$2,918.04', under: '14.2081', change: 1.8, spark: week },
  {
    symbol: 'ETH',
    note: 'Ethereum · 17%',
    value: '$2,189.37',
    under: '0.8114',
    change: -0.6,
    spark: week.toReversed(),
    pinned: true,
  },
  { symbol: 'MON', note: 'Monad · 24%', value: '$3,062.75', under: '14:02', change: null, stale: true },
  { symbol: 'USDC', note: '4 networks', value: '$1,240.00', under: '1,240', change: 0, open: false },
]

export function Details() {
  // Mounts the second broken boundary. Going back sets it to false, which removes the boundary
  // together with the error it caught, so the next opening begins with a new one.
  const [failing, setFailing] = useState(false)
  // The panel itself and its bar both get a close handler, and both clear this flag, so either way
  // out leaves the same state.
  const [panel, setPanel] = useState(false)
  return (
    <main className="gallery">
      <Cell name="The head of a page with its own address">
        <BrandBar />
      </Cell>
      <Cell name="A total that is old, in a box that keeps its height">
        <SteadyBox>
          <Total stale>$12,480.36</Total>
        </SteadyBox>
        <OnceKnown isKnown>
          <LastKnown sinceMs={1_800_000_000_000} />
        </OnceKnown>
      </Cell>
      <Cell name="Holdings: a wide list also shows the price">
        <Rows>
          <LongList items={holdings}>
            {({ symbol, ...holding }) => (
              <HoldingRow
                key={symbol}
                {...holding}
                mark={<TokenIcon symbol={symbol} />}
                name={symbol}
                onClick={() => undefined}
              />
            )}
          </LongList>
        </Rows>
      </Cell>
      <Cell name="A total that isn’t known yet, and the companion of the skin">
        <SkinBuddy />
        <p className="z-total">
          <span>
            <Ghost width={9} />
          </span>
        </p>
      </Cell>
      <Cell name="How long a password would hold">
        {passwords.map((password) => (
          <StrengthMeter key={password} strength={passwordStrength(password)} />
        ))}
        <Progress percent={40} label="Backup" />
      </Cell>
      <Cell name="Addresses">
        <Pane>
          <p>
            <AddressText address={address} />
          </p>
          <p>
            <AddressText address={address} short />
          </p>
        </Pane>
        <QrCode text={address} label="Address" paper />
      </Cell>
      <Cell name="Drawings">
        <p className="z-chips gallery__wrap">
          <NearIcon />
          <MaskIcon />
          {tabs.map((tab) => (
            <NavIcon key={tab} tab={tab} active={tab === 'agent'} />
          ))}
        </p>
      </Cell>
      <Cell name="What fails, fails alone">
        <PanelErrorBoundary label="Prices" inline>
          <Broken />
        </PanelErrorBoundary>
        <BigButton variant="ghost" onClick={() => setFailing(true)}>
          Open a broken screen
        </BigButton>
        <BigButton variant="ghost" onClick={() => setPanel(true)}>
          Open a panel
        </BigButton>
        <BigLink href="https://example.org">Leave the app</BigLink>
      </Cell>
      {failing && (
        <PanelErrorBoundary label="Send" onBack={() => setFailing(false)}>
          <Broken />
        </PanelErrorBoundary>
      )}
      {panel && (
        <Panel label="Panel" onClose={() => setPanel(false)}>
          <PanelBar title="A panel" onClose={() => setPanel(false)} />
          <p className="z-text">Work over the whole screen.</p>
        </Panel>
      )}
    </main>
  )
}

/**
 * Throws while rendering because React error boundaries catch errors from rendering, not from
 * click handlers. The return type has to be written out: a function that only throws is inferred
 * as void, which JSX doesn't accept as a component. Being a function declaration, it is hoisted
 * and can be used above.
 */
function Broken(): ReactNode {
  throw new Error('Prices ran out')
}
