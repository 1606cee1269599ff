import { Money } from '#app/ui/Money.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import type { PerpsRow } from '#defi/solanaYield/loadPerpsPositions.ts'
import { formatGain, formatUsd, formatUsdPrice } from '#lib/format/usd.ts'

import { useSolYieldT } from './texts.ts'

export function PerpsTab({ rows }: { rows: readonly PerpsRow[] }) {
  const t = useSolYieldT()
  return (
    <Section title={t('sol.perps.title')} aside={<Tag>{t('sol.perps.viewOnly')}</Tag>}>
      <div className="z-group">
        <p className="z-note">{t('sol.perps.intro')}</p>
        {rows.length === 0 && <p className="z-text">{t('sol.perps.none')}</p>}
        {rows.map((row) => (
          <Position key={row.address} row={row} />
        ))}
      </div>
    </Section>
  )
}

function Position({ row }: { row: PerpsRow }) {
  const t = useSolYieldT()
  const name = `${t(`sol.perps.${row.side}`)} ${row.symbol}`
  const pnl = row.unrealisedPnlUsd
  return (
    <PositionCard
      label={name}
      head={{
        name: <Money tone={row.side === 'long' ? 'good' : 'bad'}>{name}</Money>,
        note: `${row.leverage.toFixed(1)}× · ${formatUsd(row.sizeUsd)}`,
        value: pnl === null ? '—' : <Signed>{formatGain(pnl)}</Signed>,
        under: t('sol.perps.pnl'),
      }}
      figures={{
        [t('sol.perps.entry')]: formatUsdPrice(row.entryPriceUsd),
        [t('sol.perps.mark')]: formatUsdPrice(row.markUsd),
        [t('sol.perps.collateral', { symbol: row.collateralSymbol })]: formatUsd(row.collateralUsd),
      }}
    />
  )
}
