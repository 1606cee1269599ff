import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { fmtUsd } from '#defi/lending/markets/core/figures.ts'
import { fetchAccount } from '#trading/hyperliquid/client/reads.ts'
import { aboutText } from '#trading/perps/screen/figures.ts'

import { SignedUsd } from './SignedUsd.tsx'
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
  const { positions = [], equity = 0 } = venue.held ?? {}
  const count = positions.length
  const total = (figure: 'margin' | 'pnl') => positions.reduce((sum, one) => sum + one[figure], 0)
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
            <SignedUsd usd={total('pnl')} />
          </p>
          <Rows>
            {positions.map(({ coin, symbol, isLong, leverage, liquidation, pnl }) => (
              <Row
                key={coin}
                name={`${symbol} · ${t(isLong ? 'positions.long' : 'positions.short')} ${leverage}×`}
                note={liquidation ? t('hl.positions.liq', { price: aboutText(liquidation) }) : undefined}
                value={<SignedUsd usd={pnl} />}
              />
            ))}
          </Rows>
        </>
      )}
    </VenueCard>
  )
}
