import { Change } from '#app/ui/Change.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { chainLabel } from '#chains/chainLabel.ts'
import { formatUsdPrice } from '#lib/format/usd.ts'
import { uncheckedText } from '#portfolio/market/priceText.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { FoundMark } from '#portfolio/search/FoundMark.tsx'
import { stockMeta } from '#portfolio/stocks/core/stockTokens.ts'
import { StockBadge } from '#portfolio/stocks/screens/StockBadge.tsx'

import { light, listingAgeText } from './marketRules.ts'
import { useExploreT } from './texts.ts'
import type { StockHit } from './useStockSearch.ts'

export interface Buying {
  onBuy: (token: { chainId: string; address: string }) => void
}

export function MarketRow({ row, asStock, onBuy }: Buying & { row: DiscoverRow; asStock: boolean }) {
  const t = useExploreT()
  const stock = asStock && stockMeta(row.chainId, row.tokenAddress)
  if (stock) return <StockRow token={stock} row={row} onBuy={onBuy} />
  const token = { ...row, address: row.tokenAddress }
  const { tone, word } = light(row)
  return (
    <Row
      mark={<FoundMark token={token} />}
      name={row.symbol}
      note={
        <>
          <Tag tone={tone}>{t(word)}</Tag> {listingAgeText(row.ageHours, t)}
        </>
      }
      {...quoteOf(row)}
      onClick={() => onBuy(token)}
    />
  )
}

/** `found`: among search hits one share may stand several times, so each names its network. */
export function StockRow({
  token,
  row,
  found,
  onBuy,
}: Buying & StockHit & { found?: { searching: boolean } }) {
  const t = useExploreT()
  const note = t(token.live === false ? 'ex.noMarket' : 'ex.anyHour', { ticker: token.underlying })
  return (
    <Row
      mark={<StockBadge stock={token} letters={4} />}
      name={token.name}
      note={found ? `${note} · ${chainLabel(token.chainId)}` : note}
      wholeNote
      {...(row ? quoteOf(row) : { value: found?.searching ? '…' : '—' })}
      onClick={() => onBuy(token)}
    />
  )
}

function quoteOf({ priceUsd, uncheckedPrice, change24h }: DiscoverRow) {
  if (!priceUsd && uncheckedPrice) return { value: uncheckedText() }
  return {
    value: priceUsd > 0 ? formatUsdPrice(priceUsd) : '—',
    under: <Change percent={change24h} over="24h" />,
  }
}
