import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import { Money } from '#app/ui/Money.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Total } from '#app/ui/Total.tsx'
import { assetKey } from '#core/chains/nativeToken.ts'
import { formatUsd, formatUsdPrice } from '#lib/format/usd.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { StockToken } from '#portfolio/stocks/core/stockTokens.ts'
import type { StockHolding } from '#portfolio/stocks/loadStockHoldings.ts'
import { StockBadge } from '#portfolio/stocks/screens/StockBadge.tsx'
import type { SheetProps } from '#simple/sheets/sheet.ts'
import { buyWay, follow, type Way } from '#simple/way.ts'

import { useAssetT } from './texts.ts'
import { useSharesText } from './useSharesText.ts'

export function StockSheet({ bridge, openSheet, close, row }: SheetProps & { row: StockHolding }) {
  const t = useAssetT()
  const sharesText = useSharesText()
  const { token, shares, priceUsd, usd, stale } = row
  const verb = (way: Way) => () => {
    haptic()
    close(() => follow(way, bridge, openSheet))
  }
  return (
    <>
      <PanelBar
        mark={<StockBadge stock={token} letters={4} size={48} />}
        title={token.name}
        note={`${token.underlying} · ${t('stock.anyHour')}`}
        onClose={() => close()}
      />
      <section>
        <Total stale={stale === true}>{formatUsd(usd)}</Total>
        <p className="z-total-line">
          <Money>{sharesText(shares)}</Money>
          {!!priceUsd && <Money>{t('stock.each', { price: formatUsdPrice(priceUsd) })}</Money>}
        </p>
      </section>
      <ActionStrip
        label={t('asset.verbs')}
        keys={[
          { id: 'buy', icon: 'plus', text: t('asset.buyMore'), lit: true, onClick: verb(buyWay(token)) },
          {
            id: 'sell',
            icon: 'minus',
            text: t('asset.sell'),
            onClick: verb(sellWay(token, bridge.portfolio)),
          },
          { id: 'all', icon: 'terminal', text: t('stock.all'), onClick: verb({ to: 'stocks' }) },
        ]}
      />
      <p className="z-note">{t('stock.note')}</p>
    </>
  )
}

function sellWay({ chainId, address, symbol }: StockToken, portfolio: Portfolio | undefined): Way {
  const key = assetKey(chainId, address)
  const row = portfolio?.rows.find((one) => assetKey(one.chainId, one.token.address) === key)
  return row
    ? { to: 'panel', view: 'sell', row }
    : { to: 'proposal', action: { tool: 'sell', token: symbol } }
}
