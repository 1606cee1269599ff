/*
 * Builds the tiles of a private coin's panel from its balance and from the panels available. The
 * caller provides the note and action for receiving and sending; the hook adds names and icons,
 * and overrides the send note when nothing can be sent.
 */
import { usePanels } from '#app/navigation/usePanels.ts'
import type { Tile } from '#app/ui/Tiles.tsx'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import { spendableOf } from '#portfolio/core/spendableOf.ts'

import { hasRail } from '#privacy/swaps/core/swapRail.ts'

import { usePrivacyHubT } from './texts.ts'

export function useCoinTiles(
  symbol: 'XMR' | 'ZEC',
  holding: ExternalHolding | undefined,
  { receive, send }: { receive: Pick<Tile, 'note' | 'onClick'>; send: Pick<Tile, 'note' | 'onClick'> },
): Record<'receive' | 'send', Tile> & { others: Tile[] } {
  const t = usePrivacyHubT()
  const { open, has } = usePanels()
  // A null amount means nobody answered, and a stale one may be outdated. Neither counts as known,
  // whereas a fresh 0 does.
  const isKnown = typeof holding?.amount === 'number' && !holding.stale
  // Asks for the spendable maximum, not the amount held, so a balance that can't be spent yet
  // leaves the tile disabled.
  const canSend = holding !== undefined && canSendHolding(holding) && spendableOf(holding).max > 0
  const others: Tile[] = [
    {
      id: 'bringIn',
      icon: 'link',
      name: t('hub.bringIn'),
      note: t('hub.bringInSub', { symbol }),
      onClick: () => open('bridgein', { initial: { from: symbol } }),
    },
    {
      id: 'getPrivately',
      icon: 'mask',
      name: t('hub.getPrivately', { symbol }),
      note: t('hub.getPrivatelySub'),
      onClick: () => open('privacy', { initialOutputId: symbol.toLowerCase() }),
    },
  ]
  // The order of the spreads matters: the reason comes after `send`, so it replaces the caller's
  // note. A balance that isn't known is reported first, then a locked one, then an empty one.
  return {
    receive: { id: 'receive', icon: 'request', name: t('hub.receive'), ...receive },
    send: {
      id: 'send',
      icon: 'send',
      name: t('hub.sendCoin', { symbol }),
      disabled: !canSend,
      ...send,
      ...(!canSend && {
        note: t(!isKnown ? 'hub.waitingFresh' : holding.locked ? 'hub.xmr.locked' : 'hub.nothingToSend'),
      }),
    },
    others: others.filter(({ id }) =>
      id === 'bringIn' ? has('bridgein') && hasRail(symbol === 'XMR' ? 'exolix' : 'intents') : has('privacy'),
    ),
  }
}
