/*
 * Reads an owner's Kuru orders and balances as one venue and draws them inside a VenueCard. The
 * reading has two halves, `current` and `legacy`, and either may be missing; a missing half counts
 * as zero or empty, so the one that came is still drawn. Open orders become rows and balances one
 * line of text, while legacy orders and margin are joined into a notice that opens the kuru panel.
 */
import { usePanels } from '#app/navigation/usePanels.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { OrderRow } from '#app/ui/trade/OrderRow.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { KURU2_MARKETS } from '#portfolio/kuru/core/kuru2Markets.ts'
import { orderKey } from '#trading/kuru/ledgers/ledgerLists.ts'
import { readKuruPositions } from '#trading/kuru/readKuruPositions.ts'

import { usePositionsT } from './texts.ts'
import { useVenue } from './useVenue.ts'
import { VenueCard } from './VenueCard.tsx'

const sumText = ({ amount, symbol }: { amount: number; symbol: string }) =>
  `${formatAmount(amount, 6)} ${symbol}`
/**
 * A market that the list doesn't know is shown by its raw id, so its order still has a name.
 */
const marketName = (marketId: string) => KURU2_MARKETS.find(({ id }) => id === marketId)?.label ?? marketId

export function KuruCard({ owner }: { owner: string }) {
  const t = usePositionsT()
  const panels = usePanels()
  // The last function wants `current` to call itself whole and `legacy` merely to be there.
  // `countKuru` in countPositions.ts applies the same test, so the two should change together.
  const venue = useVenue(
    'Kuru',
    owner,
    () => readKuruPositions(owner),
    ({ current, legacy }) => Boolean(current?.isWhole && legacy),
  )
  const { open = [], foreign = 0, balances = [] } = venue.held?.current ?? {}
  const { orders = 0, margin = [] } = venue.held?.legacy ?? {}
  // Exactly 1 takes the `.one` text; 0 and 2 would both take `.other`.
  const counted = (what: 'foreign' | 'v1Orders', count: number) =>
    t(`positions.kuru.${what}.${count === 1 ? 'one' : 'other'}`, { count })
  // All legacy orders make one entry, each margin its own: 2 orders and 3 margins give 4 entries.
  const legacy = [...(orders > 0 ? [counted('v1Orders', orders)] : []), ...margin.map(sumText)]
  // `foreign` is already a number, while the other three are lists.
  const isEmpty = open.length + foreign + balances.length + legacy.length === 0
  return (
    <VenueCard
      title={`${t('positions.kuru.title')} · Kuru`}
      venues={[venue]}
      manage="kuru"
      nothing={isEmpty && t('positions.kuru.none')}
    >
      {open.length > 0 && (
        <Rows>
          {open.map((order) => (
            <OrderRow
              key={orderKey(order)}
              isBuy={order.isBuy}
              name={
                <>
                  <b>{t(order.isBuy ? 'positions.kuru.buy' : 'positions.kuru.sell')}</b>{' '}
                  {marketName(order.marketId)}
                </>
              }
              note={`${formatAmount(order.size, 6)} @ ${formatAmount(order.price, 6)}`}
            />
          ))}
        </Rows>
      )}
      {foreign > 0 && <p className="z-text">{counted('foreign', foreign)}</p>}
      {balances.length > 0 && (
        <p className="z-text">{t('positions.kuru.on', { list: balances.map(sumText).join(' · ') })}</p>
      )}
      {legacy.length > 0 && (
        <Notice tone="wait">
          <LinkButton onClick={() => panels.open('kuru')}>
            {t('positions.kuru.v1', { list: legacy.join(' · ') })}
          </LinkButton>
        </Notice>
      )}
    </VenueCard>
  )
}
