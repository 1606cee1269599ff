import { Button } from '#app/ui/Button.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import { formatUnitsText } from '#defi/core/unitsText.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { expiryText } from './expiryText.ts'
import { daysLeft } from './core/pendleMarket.ts'
import type { PendleChoice } from './core/pendleTrade.ts'
import type { PendleHolding } from './pendleClient.ts'
import { usePendleT } from './texts.ts'

interface Shared {
  readAtMs: number
  onSell: (sale: Partial<PendleChoice>) => void
}

export function PendleHoldings({
  holdings,
  isWhole,
  ...shared
}: Shared & { holdings: readonly PendleHolding[]; isWhole: boolean }) {
  const t = usePendleT()
  if (isWhole && holdings.length === 0)
    return <Empty title={t('pendle.hold.none')} text={t('pendle.hold.noneSub')} />
  return (
    <>
      {!isWhole && <Notice tone="wait">{t('pendle.hold.unread')}</Notice>}
      {holdings.map((holding) => (
        <HoldingCard key={holding.market.address} holding={holding} {...shared} />
      ))}
    </>
  )
}

function HoldingCard({ holding, readAtMs, onSell }: Shared & { holding: PendleHolding }) {
  const t = usePendleT()
  const { market } = holding
  const held = (['pt', 'yt'] as const)
    .filter((kind) => holding[kind] > 0n)
    .map((kind) => ({ kind, raw: holding[kind], ...market[kind] }))
  const facts = held.map(({ kind, raw, decimals, priceUsd }): [string, string] => [
    kind.toUpperCase(),
    `${formatUnitsText(raw, decimals)} ≈ ${formatUsd(usdValueOf(raw, decimals, priceUsd))}`,
  ])
  return (
    <PositionCard
      label={market.name}
      head={{
        name: market.name,
        note: t('pendle.hold.expires', {
          date: expiryText(market),
          days: Math.ceil(daysLeft(market, readAtMs)),
        }),
      }}
      actions={held.map(({ kind, raw, decimals }) => (
        <Button
          key={kind}
          intent="ghost"
          onClick={() =>
            onSell({ market: market.address, kind, side: 'sell', text: amountText(raw, decimals) })
          }
        >
          {t('pendle.sell', { what: kind.toUpperCase() })}
        </Button>
      ))}
    >
      <Facts facts={Object.fromEntries(facts)} />
      <p className="z-note">{t('pendle.hold.redeemNote', { symbol: market.name })}</p>
    </PositionCard>
  )
}
