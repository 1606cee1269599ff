import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { MarketChips } from '#app/ui/trade/MarketChips.tsx'
import type { Kuru2Market } from '#portfolio/kuru/core/kuru2Units.ts'
import { getL2Book2 } from '#trading/kuru/current/kuru2Reads.ts'
import { BookCard } from '#trading/kuru/screens/BookCard.tsx'
import { chipOf } from '#trading/kuru/screens/orderLists.tsx'

import { OpenOrders2 } from './orders2.tsx'
import { useKuruV2T } from './texts.ts'
import { Ticket2 } from './Ticket2.tsx'
import type { KuruV2 } from './useKuruV2.ts'

const StockDisclosures = lazyScreen(() =>
  import('#portfolio/stocks/screens/StockDisclosures.tsx').then((file) => file.StockDisclosures),
)

const MARKET_GROUPS: readonly {
  name: 'crypto' | 'gold' | 'stocks'
  kinds: readonly Kuru2Market['kind'][]
}[] = [
  { name: 'crypto', kinds: ['crypto'] },
  { name: 'gold', kinds: ['commodity'] },
  { name: 'stocks', kinds: ['stock', 'etf'] },
]

export function TradeTab2({ kuru }: { kuru: KuruV2 }) {
  const t = useKuruV2T()
  const { markets, form } = kuru
  const { market } = form
  if (!market) return null
  const groups = MARKET_GROUPS.map(({ name, kinds }) => {
    const listed = markets.filter(({ kind }) => kinds.includes(kind))
    const sorted = name === 'crypto' ? listed : listed.toSorted((a, b) => a.base.localeCompare(b.base))
    return { label: t(`kuru.v2.group.${name}`), markets: sorted.map(chipOf) }
  })
  return (
    <>
      <MarketChips
        groups={groups.filter((group) => group.markets.length > 0)}
        chosen={market.id}
        onChoose={form.choose}
      />
      {(market.kind === 'stock' || market.kind === 'etf') && <StockNote market={market} />}
      {form.isStale && <Notice tone="bad">{t('kuru.v2.err.stale', { market: market.label })}</Notice>}
      {market.params.state !== 0 && <Notice tone="bad">{t('kuru.v2.notTrading')}</Notice>}
      <Columns>
        <BookCard market={market} read={getL2Book2} onPick={form.pick} />
        <Ticket2 kuru={kuru} market={market} />
        <div className="kuru-beside">
          <OpenOrders2 kuru={kuru} />
        </div>
      </Columns>
    </>
  )
}

function StockNote({ market }: { market: Kuru2Market }) {
  const t = useKuruV2T()
  const [disclosing, setDisclosing] = useState(false)
  return (
    <>
      <p className="z-note">
        {renderRichText(t('kuru.v2.stockNote', market), {
          a: (words) => <LinkButton onClick={() => setDisclosing(true)}>{words}</LinkButton>,
        })}
      </p>
      {disclosing && <StockDisclosures onClose={() => setDisclosing(false)} />}
    </>
  )
}
