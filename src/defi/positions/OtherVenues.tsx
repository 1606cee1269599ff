import type { Address } from 'viem'

import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useLbPositions } from '#defi/liquidity/book/useLbPositions.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import {
  type Count,
  countCurvance,
  countEarn,
  countEuler,
  countLoops,
  countPendle,
  countRanges,
} from './countPositions.ts'
import { usePositionsT } from './texts.ts'
import { useVenue, venueOf } from './useVenue.ts'
import { VenueNews } from './VenueCard.tsx'

function useCount(
  name: string,
  panel: PlainPanelId,
  owner: Address,
  read: (owner: Address) => Promise<Count>,
) {
  return {
    panel,
    ...useVenue(
      name,
      owner,
      () => read(owner),
      ({ isWhole }) => isWhole,
    ),
  }
}

/** Venues whose positions take a screen of their own: only how many are open, and the way there. */
export function OtherVenues({ account }: { account: WalletAccount }) {
  const t = usePositionsT()
  const { has, open } = usePanels()
  const owner = account.evmAddress as Address
  // Its card is silent when it can't be read.
  const bins = venueOf('LFJ', useLbPositions(account))
  const counted = [
    useCount(t('positions.more.loops'), 'loop', owner, countLoops),
    useCount('Euler', 'lend2', owner, countEuler),
    useCount('Curvance', 'lend2', owner, countCurvance),
    useCount('Earn', 'earn', owner, countEarn),
    useCount('Pendle', 'pendle', owner, countPendle),
    useCount('Uniswap v4', 'univ4lp', owner, countRanges),
  ].filter(({ panel }) => has(panel))
  const venues = [bins, ...counted]
  const used = counted.filter(({ held }) => held?.count)
  if (used.length === 0 && venues.every(({ state }) => state === 'read')) return null
  return (
    <Section title={t('positions.more.title')}>
      <div className="z-group">
        {used.length > 0 && (
          <Rows>
            {used.map(({ name, panel, held }) => (
              <Row
                key={name}
                name={name}
                note={t('positions.more.open', { count: held?.count ?? 0 })}
                go={t('positions.manage')}
                onClick={() => open(panel)}
              />
            ))}
          </Rows>
        )}
        <VenueNews venues={venues} />
      </div>
    </Section>
  )
}
