/*
 * Reads an owner's Hyperliquid account as one venue and shows its open positions, with their
 * margin and gain summed in a line above the rows. Without positions the card falls back to a
 * single text, which names the equity if there is some. The account counts as completely read when
 * its `unread` list is empty.
 */
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import { fmtUsd } from '#defi/lending/markets/core/figures.ts'
import { formatGain } from '#lib/format/usd.ts'
import { fetchAccount } from '#trading/hyperliquid/client/reads.ts'
import { aboutText } from '#trading/perps/screen/figures.ts'

import { usePositionsT } from './texts.ts'
import { useVenue } from './useVenue.ts'
import { VenueCard } from './VenueCard.tsx'

export function PerpsCard({ owner }: { owner: string }) {
  const t = usePositionsT()
  const venue = useVenue(
    'Hyperliquid',
    owner,
    () => fetchAccount(owner),
    ({ unread }) => unread.length === 0,
  )
  // Before the first answer these are an empty list and 0, so the sums and texts below need no
  // check of their own.
  const { positions = [], equity = 0 } = venue.held ?? {}
  const count = positions.length
  // Adds one figure over all positions: gains of 12.5 and -4 make 8.5, and no positions make 0.
  const total = (figure: 'margin' | 'pnl') => positions.reduce((sum, one) => sum + one[figure], 0)
  // Equity without a position is still money there, so it is named and not passed over as nothing.
  const nothing = equity > 0 ? t('hl.positions.parked', { amount: fmtUsd(equity) }) : t('positions.none')
  return (
    <VenueCard
      title={`${t('hl.positions.title')} · Hyperliquid`}
      venues={[venue]}
      manage="hyperliquid"
      nothing={count === 0 && nothing}
    >
      {count > 0 && (
        <>
          <p className="z-text">
            {t(count === 1 ? 'positions.count.one' : 'positions.count.other', {
              count,
              margin: fmtUsd(total('margin')),
            })}
            {' · '}
            <Signed>{formatGain(total('pnl'))}</Signed>
          </p>
          <Rows>
            {positions.map(({ coin, symbol, isLong, leverage, liquidation, pnl }) => (
              <Row
                key={coin}
                name={`${symbol} · ${t(isLong ? 'positions.long' : 'positions.short')} ${leverage}×`}
                note={liquidation ? t('hl.positions.liq', { price: aboutText(liquidation) }) : undefined}
                value={<Signed>{formatGain(pnl)}</Signed>}
              />
            ))}
          </Rows>
        </>
      )}
    </VenueCard>
  )
}
