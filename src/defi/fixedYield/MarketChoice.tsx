import { joinSentences } from '#app/i18n/joinSentences.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { Money } from '#app/ui/Money.tsx'
import { formatPercent } from '#lib/format/percent.ts'
import { formatUsdCompact } from '#lib/format/usd.ts'

import { expiryText } from './expiryText.ts'
import { daysLeft, type PendleMarket } from './core/pendleMarket.ts'
import { usePendleT } from './texts.ts'

interface MarketChoiceProps {
  markets: readonly PendleMarket[]
  chosen: PendleMarket
  nowMs: number
  onChoose: (address: string) => void
}

export function MarketChoice({ markets, chosen, nowMs, onChoose }: MarketChoiceProps) {
  const t = usePendleT()
  const implied = t('pendle.implied', {
    apy: formatPercent(chosen.impliedApy * 100),
    days: Math.ceil(daysLeft(chosen, nowMs)),
  })
  return (
    <>
      <Choices
        look="scroll"
        label={t('pendle.market')}
        choices={markets.map((market) => ({
          id: market.address,
          text: `${market.name} ${formatPercent(market.impliedApy * 100, 1)} · ${expiryText(market)}`,
        }))}
        chosen={chosen.address}
        onChoose={onChoose}
      />
      <p className="z-text">
        {renderRichText(
          joinSentences(implied, t('pendle.liquidity', { amount: formatUsdCompact(chosen.liquidityUsd) })),
          { v: (words) => <Money tone="good">{words}</Money> },
        )}
      </p>
    </>
  )
}
