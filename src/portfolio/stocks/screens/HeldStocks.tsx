import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { STOCK_CHAIN_LABELS, stockIssuer } from '#portfolio/stocks/core/stockCatalogue.ts'
import type { StockToken } from '#portfolio/stocks/core/stockTokens.ts'
import type { StockHolding } from '#portfolio/stocks/loadStockHoldings.ts'

import { StockBadge } from './StockBadge.tsx'
import { useStocksT } from './texts.ts'

export function HeldStocks({
  holdings,
  onBuy,
}: {
  holdings: readonly StockHolding[]
  onBuy: (stock: StockToken) => void
}) {
  const t = useStocksT()
  const common = useCommonT()
  const subtotal = holdings.reduce((sum, { usd }) => sum + (usd ?? 0), 0)
  return (
    <>
      <Rows label={t('stocks.yours')}>
        {holdings.map(({ token, shares, usd, stale }) => (
          <div
            key={`${token.chainId}:${token.address}`}
            className="z-row-and-key"
            role="group"
            aria-label={token.name}
          >
            <Row
              mark={<StockBadge stock={token} />}
              name={token.name}
              note={`${stockIssuer(token)} · ${STOCK_CHAIN_LABELS[token.chainId]}`}
              wholeNote
              value={formatUsd(usd)}
              under={stale ? t('stocks.lastKnown') : t('stocks.shares', { n: formatAmount(shares, 6) })}
              stale={stale === true}
            />
            <Button intent="ghost" className="mx-2" onClick={() => onBuy(token)}>
              {common('act.buy')}
            </Button>
          </div>
        ))}
      </Rows>
      {subtotal > 0 && (
        <p className="z-text">
          {t('stocks.subtotal')} <Money>{formatUsd(subtotal)}</Money>
        </p>
      )}
    </>
  )
}
