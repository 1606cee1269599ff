import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatUsd } from '#lib/format/usd.ts'
import type { StockHolding } from '#portfolio/stocks/loadStockHoldings.ts'
import { StockBadge } from '#portfolio/stocks/screens/StockBadge.tsx'
import { useSharesText } from '#simple/asset/useSharesText.ts'
import { useSimpleT } from '#simple/texts.ts'

import { Sum } from './MoneySections.tsx'

export function StockSection({
  stocks,
  hidden,
  onOpen,
}: {
  stocks: readonly StockHolding[]
  hidden: boolean
  onOpen: (row: StockHolding) => void
}) {
  const t = useSimpleT()
  const sharesText = useSharesText()
  const stocksUsd = stocks.reduce((sum, { usd }) => sum + (usd ?? 0), 0)
  return (
    <Section title={t('sec.stocks')} aside={<Sum usd={stocksUsd} hidden={hidden} />}>
      <Rows>
        {stocks.map((row) => (
          <Row
            key={`${row.token.chainId}:${row.token.address}`}
            mark={<StockBadge stock={row.token} letters={4} />}
            name={row.token.name}
            note={row.token.underlying}
            value={formatUsd(row.usd)}
            under={sharesText(row.shares)}
            stale={row.stale === true}
            hidden={hidden}
            onClick={() => onOpen(row)}
          />
        ))}
      </Rows>
    </Section>
  )
}
