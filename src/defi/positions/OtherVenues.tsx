/*
 * Gathers positions from several venues into one list in which each row opens the panel of its
 * venue. `useFound` wraps each finder as a venue and adds the panel to it; the venues are then
 * flattened into rows. A venue without an answer adds no rows, and the card tells of it through
 * its state instead.
 */
import type { Address } from 'viem'

import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { useLbPositions } from '#defi/liquidity/book/useLbPositions.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { formatUsd } from '#lib/format/usd.ts'

import {
  findCurvance,
  findEarn,
  findEuler,
  findLoops,
  findPendle,
  findRanges,
  type Found,
} from './openPositions.ts'
import { usePositionsT } from './texts.ts'
import { useVenue, venueOf } from './useVenue.ts'
import { VenueCard } from './VenueCard.tsx'

function useFound(
  name: string,
  panel: PlainPanelId,
  owner: Address,
  find: (owner: Address) => Promise<Found>,
) {
  // The finder returns `positions` as a function, so the details are asked for in a second step.
  // Both steps are one read: if either fails, the venue has failed.
  const read = async () => {
    const { isWhole, positions } = await find(owner)
    return { isWhole, positions: await positions() }
  }
  return { panel, ...useVenue(name, owner, read, ({ isWhole }) => isWhole) }
}

/** Venues whose positions take a screen of their own. */
export function OtherVenues({ account }: { account: WalletAccount }) {
  const t = usePositionsT()
  const { has, open } = usePanels()
  const owner = account.evmAddress as Address
  // Its card is silent when it can't be read.
  const bins = venueOf('LFJ', useLbPositions(account))
  // The hooks all run first and the filter comes after. Leaving a call out when `has('earn')` is
  // false would change the order of hooks between renders.
  const venues = [
    useFound(t('positions.more.loops'), 'loop', owner, findLoops),
    useFound('Euler', 'lend2', owner, findEuler),
    useFound('Curvance', 'lend2', owner, findCurvance),
    useFound('Earn', 'earn', owner, findEarn),
    useFound('Pendle', 'pendle', owner, findPendle),
    useFound('Uniswap v4', 'univ4lp', owner, findRanges),
    // Only Earn's service says what is there. A loop is closed also where none can be opened.
  ].filter(({ panel }) => panel !== 'earn' || has(panel))
  // The key joins the venue's name with the place in its own list, as in `Euler 0` and `Euler 1`.
  // The panel wouldn't do, because Euler and Curvance share `lend2`.
  const found = venues.flatMap(({ name, panel, held }) =>
    (held?.positions ?? []).map((position, at) => ({ ...position, key: `${name} ${at}`, name, panel })),
  )
  // `bins` is passed for its state alone: `found` doesn't include it, so it adds news of reading
  // or failure but no rows.
  return (
    <VenueCard
      title={t('positions.more.title')}
      venues={[bins, ...venues]}
      nothing={found.length === 0 && t('positions.none')}
    >
      {found.length > 0 && (
        <Rows>
          {found.map(({ key, name, panel, size, usd }) => (
            <Row
              key={key}
              name={name}
              note={size}
              wholeNote
              value={formatUsd(usd)}
              onClick={() => open(panel)}
            />
          ))}
        </Rows>
      )}
    </VenueCard>
  )
}
