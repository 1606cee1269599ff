/*
 * Puts everything about one market into a bottom sheet: chart, figures, risk flags, trades and the
 * ways to buy. The row fills most of it at once, while candles and trades come later from
 * useMarketHistory and the curve and holders load within their own blocks. Range, star and closing
 * are the caller's state, changed through callbacks. Parts that don't apply to the market, such as
 * the curve of a token without a launchpad, are not drawn.
 */
import { type ComponentType, createElement, type ReactNode } from 'react'

import { useSlot } from '#app/navigation/useSlot.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Figures } from '#app/ui/Figures.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Money } from '#app/ui/Money.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { useOpenKuru } from '#portfolio/kuru/useOpenKuru.ts'
import { launchpadFor } from '#portfolio/launchpads/core/launchpadFor.ts'
import { priceText as marketPriceText } from '#portfolio/market/priceText.ts'
import type { CandleRange, DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { riskFlags } from '#portfolio/pools/core/riskFlags.ts'
import { compactUsd, poolAgeText, priceText } from '#swap/terminal/core/figureTexts.ts'
import { chainLabel } from '#swap/terminal/core/terminalViews.ts'
import { isFromNadFun } from '#swap/terminal/loadMarkets.ts'
import { MarketMark, RowChange, Star } from '#swap/terminal/marketCells.tsx'
import { useDiscoverT } from '#swap/terminal/texts.ts'

import { CurveBlock } from './CurveBlock.tsx'
import { Holders } from './Holders.tsx'
import { MarketChart } from './MarketChart.tsx'
import { Pressure, Trades } from './Trades.tsx'
import { translateRiskLabel } from './translateRiskLabel.ts'
import { useMarketHistory } from './useMarketHistory.ts'

/**
 * Adds this slot's name and props to the app's Slots type, so that useSlot below is checked.
 * Whatever fills the slot must accept the row as its prop.
 */
declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    PriceAlertBlock: ComponentType<{ row: DiscoverRow }>
  }
}

interface MarketSheetProps {
  row: DiscoverRow
  range: CandleRange
  onRange: (range: CandleRange) => void
  starred: boolean
  onStar: () => void
  onBuy: () => void
  onClose: () => void
}

/** What fails to load is left out. */
export function MarketSheet({ row, range, onRange, starred, onStar, onBuy, onClose }: MarketSheetProps) {
  const t = useDiscoverT()
  // Undefined until the first answer: the chart then says it is loading, while pressure and trades
  // are absent.
  const history = useMarketHistory(row, range)
  // The slot may be empty. It is drawn with createElement because JSX takes a lower-case name such
  // as alertBlock for an HTML tag.
  const alertBlock = useSlot('PriceAlertBlock')
  const { symbol, tokenAddress, chainId } = row
  const venue = launchpadFor(row.dex)
  // The hook runs on every render and gives a function, which is called at once for this token.
  // Its result serves as the button's click handler, and without one there is no button.
  const openBook = useOpenKuru()({ chainId, address: tokenAddress })
  // The bar's note skips empty parts, so a row without a dex reads 'B / MON · MONAD' with no stray
  // dot. Holders need both the nad.fun venue and the monad chain, since holderBook asks nad.fun
  // alone.
  return (
    <BottomSheet className="market-sheet" label={symbol} onClose={onClose}>
      <PanelBar
        title={symbol}
        mark={<MarketMark row={row} size={30} />}
        note={[row.pair, row.dex, chainLabel(chainId)].filter(Boolean).join(' · ')}
        onClose={onClose}
      >
        <Star symbol={symbol} starred={starred} onToggle={onStar} />
      </PanelBar>
      {venue && <CurveBlock venue={venue} token={tokenAddress} />}
      <MarketChart candles={history?.candles} range={range} onRange={onRange} />
      {history && <Pressure trades={history.trades} />}
      <MarketFigures {...row} />
      <Flags {...row} />
      <Rows>
        <CopyRow label={t('discover.address')} value={tokenAddress} code />
      </Rows>
      {venue?.name === 'nad.fun' && chainId === 'monad' && <Holders token={tokenAddress} />}
      {alertBlock && createElement(alertBlock, { row })}
      {history && <Trades {...history} />}
      <Footer stays>
        <BigButton onClick={onBuy}>{t('discover.act.buy', { symbol })}</BigButton>
        {openBook && (
          <BigButton variant="ghost" onClick={openBook}>
            {t('discover.act.kuru')}
          </BigButton>
        )}
      </Footer>
    </BottomSheet>
  )
}

/**
 * The row is spread into the props, so the props object is itself a DiscoverRow and can be handed
 * on whole.
 */
function MarketFigures(row: DiscoverRow) {
  const t = useDiscoverT()
  // nad.fun's lists report no trading, which is not the same as none.
  const traded = (figure: ReactNode) => (isFromNadFun(row) ? '—' : figure)
  // An unchecked price goes through the market's own price text, which gets the whole row rather
  // than just the number. FDV and market cap are tested against null, so a real 0 still reaches
  // compactUsd.
  return (
    <Figures
      figures={{
        [t('discover.stat.price')]: row.uncheckedPrice ? marketPriceText(row) : priceText(row.priceUsd),
        '5M': traded(<RowChange row={row} over="5m" />),
        '1H': traded(<RowChange row={row} over="1h" />),
        '24H': traded(<RowChange row={row} over="24h" />),
        [t('discover.stat.vol')]: compactUsd(row.volume24h),
        [t('discover.stat.liquidity')]: compactUsd(row.liquidityUsd),
        [t('discover.stat.buys')]: traded(<Money tone="good">{row.buys24h}</Money>),
        [t('discover.stat.sells')]: traded(<Money tone="bad">{row.sells24h}</Money>),
        [t('discover.stat.poolAge')]: poolAgeText(row.ageHours),
        FDV: row.fdv !== null && compactUsd(row.fdv),
        [t('discover.stat.mktCap')]: row.marketCap !== null && compactUsd(row.marketCap),
      }}
    />
  )
}

/**
 * Labels are the React keys, so one row's flags must not repeat a label. The untranslated label is
 * used, which keeps the keys the same in any language.
 */
function Flags(row: DiscoverRow) {
  const t = useDiscoverT()
  const flags = riskFlags(row)
  return (
    <div className="z-chips">
      {flags.length === 0 && <Tag tone="good">{t('discover.risk.none')}</Tag>}
      {flags.map(({ level, label }) => (
        <Tag key={label} tone={level === 'bad' ? 'bad' : 'wait'}>
          {translateRiskLabel(label).toUpperCase()}
        </Tag>
      ))}
    </div>
  )
}
