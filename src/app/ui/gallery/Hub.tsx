/*
 * Shows the trade start page as a header with a grid of nine tiles, each leading to one part of
 * trading. The tiles are fixed data, and pressing them does nothing.
 */
import { IconButton } from '#app/ui/IconButton.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Tiles } from '#app/ui/Tiles.tsx'

/**
 * Carries the name of the prop so that the tiles can use the shorthand "onClick"; renaming it
 * would break each of them.
 */
const onClick = () => undefined

/**
 * Most tiles are plain, and three show a variation: Terminal is lit, Loops carries a tag, and Send
 * XMR is disabled though it still gets a handler.
 */
export function Hub() {
  return (
    <PageShell>
      <header className="z-bar">
        <h1 className="z-title">Trade</h1>
        <IconButton icon="search" label="Search" raised onClick={onClick} />
      </header>
      <Tiles
        label="Trade"
        tiles={[
          {
            id: 'terminal',
            icon: 'terminal',
            name: 'Terminal',
            note: 'Every market on one page',
            lit: true,
            onClick,
          },
          { id: 'positions', icon: 'clock', name: 'Positions', note: 'What you have open', onClick },
          { id: 'swap', icon: 'trade', name: 'Swap', note: 'Any coin for any other', onClick },
          { id: 'buy', icon: 'card', name: 'Buy', note: 'With a card, in a minute', onClick },
          { id: 'alerts', icon: 'bell', name: 'Alerts', note: 'When a price gets there', onClick },
          { id: 'loops', icon: 'loop', name: 'Loops', note: 'Earn on what you borrow', tag: 'New', onClick },
          { id: 'stake', icon: 'sprout', name: 'Stake', note: 'MON earns 6% a year', onClick },
          { id: 'orders', icon: 'shield', name: 'Orders', note: 'Sell by itself at your price', onClick },
          {
            id: 'send',
            icon: 'send',
            name: 'Send XMR',
            note: 'Nothing to send yet',
            disabled: true,
            onClick,
          },
        ]}
      />
    </PageShell>
  )
}
