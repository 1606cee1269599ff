/*
 * Collects the states a holding row can be in, one under the other, each with a caption saying
 * which state it is. Holdings passes fixed texts to Row, and State wraps each sample in a caption
 * and a list of its own. Two notices at the top and a loading row are laid out by hand, because
 * they aren't single rows inside a list.
 */
import type { ReactNode } from 'react'

import { Change } from '#app/ui/Change.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Money } from '#app/ui/Money.tsx'
import { NoticeStack } from '#app/ui/NoticeStack.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'

/**
 * Rows that get this handler show their pressable form; several samples below leave onClick out
 * and show the plain one.
 */
const nothing = () => undefined

/**
 * The first notice sits in a div whose data attributes give its text and tone, and the second has
 * none, so the stack is seen with both kinds. Among the rows, a dash stands for a value that isn't
 * known, in two cases told apart by the line under it: a failed read offers "Try again", and a
 * coin without a price says so. The stale row instead keeps its last value and puts a time under
 * it. The very large row tests the layout with long figures and a change of 1204%.
 */
export function Holdings() {
  return (
    <main className="gallery">
      <section className="z-stack">
        <p className="z-note">Above the holdings, all notices share one line</p>
        <NoticeStack accountId="a1">
          <div data-notice="This wallet has no backup yet" data-notice-tone="care">
            <Rows>
              <Row icon="shield" name="This wallet has no backup yet" go="Save" onClick={nothing} />
            </Rows>
          </div>
          <Rows>
            <Row icon="sprout" name="$4,308 could be earning" go="Open" onClick={nothing} />
          </Rows>
        </NoticeStack>
      </section>
      <State name="Usual">
        <Row
          mark={<TokenIcon symbol="SOL" />}
          name="Solana"
          note="SOL"
          value="$2,918.04"
          under={<Change percent={1.8} />}
          onClick={nothing}
        />
      </State>
      <State name="Falling, pinned">
        <Row
          mark={<TokenIcon symbol="ETH" />}
          name="Ethereum"
          note="ETH"
          value="$2,189.37"
          under={<Change percent={-0.6} />}
          pinned
          onClick={nothing}
        />
      </State>
      <State name="Price not fresh: the value stays, with its age">
        <Row
          mark={<TokenIcon symbol="MON" />}
          name="Monad"
          note="MON"
          value="$3,062.75"
          under={
            <Money tone="wait">
              <Icon name="clock" /> 14:02
            </Money>
          }
          stale
        />
      </State>
      <State name="Hidden">
        <Row
          mark={<TokenIcon symbol="BTC" />}
          name="Bitcoin"
          note="BTC"
          value="$9,128.00"
          under={<Change percent={2.2} />}
          hidden
        />
      </State>
      <section className="z-stack">
        <p className="z-note">Loading: ghost, not grey bars</p>
        <GhostRows count={1} />
      </section>
      <State name="Could not be read: never a zero">
        <Row
          mark={<TokenIcon symbol="SOL" />}
          name="Solana"
          note="Solana doesn’t answer"
          value="—"
          under={<LinkButton onClick={nothing}>Try again</LinkButton>}
        />
      </State>
      <State name="Very large">
        <Row
          mark={
            <TokenIcon symbol="PEPE" chainId="bnb" address="0x25d887ce7a35172c62febfd67a1856f20faebb00" />
          }
          name="Pepe Classic"
          note="918,204,551,002,118.4 PEPEC"
          value="$1,204,882,113.40"
          under={<Change percent={1204} />}
        />
      </State>
      <State name="No price">
        <Row mark={<TokenIcon symbol="QTC" />} name="Quantus" note="120 QTC" value="—" under="no price yet" />
      </State>
      <State name="Test money">
        <Row
          mark={<TokenIcon symbol="MON" />}
          name="Monad"
          note={
            <>
              Monad Testnet <Tag>Test</Tag>
            </>
          }
          value={<span className="z-sub">test funds</span>}
          under="25 MON"
        />
      </State>
    </main>
  )
}

/**
 * Gives each sample its own Rows, so that a row is seen alone and not as part of a longer list.
 * The caption is a plain note above it. Children are usually a single Row, but anything React can
 * render fits.
 */
function State({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section className="z-stack">
      <p className="z-note">{name}</p>
      <Rows>{children}</Rows>
    </section>
  )
}
