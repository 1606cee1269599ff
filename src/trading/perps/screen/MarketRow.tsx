import { Change } from '#app/ui/Change.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { UNKNOWN } from '#lib/format/englishNumber.ts'
import { usePerpsT } from '#trading/perps/texts.ts'

import { priceText } from './figures.ts'

export function MarketRow(market: {
  symbol: string
  maxLeverage: number | undefined
  price: number
  change: number | undefined
  pill?: string | undefined
  stale: boolean
  current: boolean
  onPick: () => void
}) {
  const t = usePerpsT()
  return (
    <Row
      name={
        <>
          {market.symbol} {market.pill && <Tag tone="wait">{market.pill}</Tag>}
        </>
      }
      note={t('upTo', { max: market.maxLeverage || UNKNOWN })}
      value={priceText(market.price)}
      under={<Change percent={market.change} decimals={2} />}
      stale={market.stale}
      current={market.current}
      onClick={market.onPick}
    />
  )
}
