/*
 * Shows a pool's recent trading in two ways: the balance of buying and selling as a meter, and the
 * trades themselves as a list. Both take the same trades and draw nothing when there is nothing to
 * tell.
 */
import { Money } from '#app/ui/Money.tsx'
import { Progress } from '#app/ui/Progress.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { PoolTrade } from '#portfolio/pools/core/discoverRow.ts'
import { buyPressure } from '#swap/terminal/core/buyPressure.ts'
import { compactUsd, priceText, tradeAgeText } from '#swap/terminal/core/figureTexts.ts'
import { useDiscoverT } from '#swap/terminal/texts.ts'

const MOST_TRADES = 30

export function Pressure({ trades }: { trades: readonly PoolTrade[] }) {
  const t = useDiscoverT()
  const share = buyPressure(trades)
  // Null means no dollars changed hands, which is not the same as a share of 0, where all was
  // sold.
  if (share === null) return null
  // Only the buying side is rounded and the selling side is the rest, so the two add up to 100:
  // 0.25 gives 25 and 75.
  const pct = Math.round(share * 100)
  const buying = t('discover.press.buy', { pct })
  return (
    <div className="market-meter" data-stage="pressure">
      <p>
        <Money tone="good">{buying}</Money>
        <Money tone="bad">{t('discover.press.sell', { pct: 100 - pct })}</Money>
      </p>
      <Progress percent={pct} label={buying} />
    </div>
  )
}

/**
 * Ages are counted from nowMs, the time the trades were loaded, so they don't move on between
 * loads.
 */
export function Trades({ trades, nowMs }: { trades: readonly PoolTrade[]; nowMs: number }) {
  const t = useDiscoverT()
  const shown = trades.slice(0, MOST_TRADES)
  if (shown.length === 0) return null
  return (
    <Section title={t('discover.trades.title', { n: shown.length })}>
      <ol className="market-lines">
        {shown.map(({ kind, at, amountUsd, priceUsd }, place) => (
          <li key={place}>
            <Money tone={kind === 'buy' ? 'good' : 'bad'}>{t(`discover.trades.${kind}`)}</Money>
            <span>{t('discover.trades.ago', { time: tradeAgeText(at, nowMs) })}</span>
            <span>{compactUsd(amountUsd)}</span>
            <span>{priceText(priceUsd)}</span>
          </li>
        ))}
      </ol>
    </Section>
  )
}
