import { commonT } from '#app/i18n/common.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { Money } from '#app/ui/Money.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { afterFee } from '#core/chains/feeMaths.ts'
import { FEE_BPS, feeOf } from '#core/chains/fees.ts'
import { formatUnitsText } from '#defi/core/unitsText.ts'
import { homeFeeFact } from '#portfolio/homeFeeFact.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatPercent } from '#lib/format/percent.ts'
import { signedText } from '#lib/format/signedText.ts'

import { daysLeft, lockedYield, type PendleToken } from './core/pendleMarket.ts'
import type { PendleTrade } from './core/pendleTrade.ts'
import type { FullQuote } from './quoteWithFee.ts'
import { usePendleT } from './texts.ts'

const HIGH_IMPACT_PCT = 1

const sum = (raw: bigint, { decimals, symbol }: PendleToken, shown = 4) =>
  `${formatUnitsText(raw, decimals, shown)} ${symbol}`

interface QuoteFactsProps {
  trade: PendleTrade
  quote: FullQuote
  slippageBps: number
  nowMs: number
}

export function QuoteFacts({ trade, quote, slippageBps, nowMs }: QuoteFactsProps) {
  const t = usePendleT()
  const { market, spend, receive, amountRaw, feePlan } = trade
  const {
    amountOut,
    minOut,
    aggregator,
    impliedApyAfter,
    approvals: [approval],
    networkFee,
    ptWorth,
  } = quote
  const impact = Math.abs(quote.priceImpact) * 100
  const isHigh = impact > HIGH_IMPACT_PCT
  const locks = receive === market.pt && spend.address === market.underlying?.address
  const locked =
    locks &&
    ptWorth &&
    lockedYield(
      displayNumber(amountRaw, spend.decimals),
      displayNumber(amountOut, receive.decimals) * ptWorth.atExpiry,
      daysLeft(market, nowMs),
    )
  return (
    <>
      <Facts
        pane
        facts={{
          [commonT('common.getAbout')]: sum(
            feePlan.side === 'input' ? amountOut : afterFee(amountOut),
            receive,
          ),
          [t('pendle.q.zelvarFee', { pct: FEE_BPS / 100 })]:
            feePlan.side === 'input'
              ? sum(feePlan.feeRaw, spend, 6)
              : `≈ ${sum(feeOf(amountOut), receive, 6)}`,
          [t(`pendle.q.min.${feePlan.side}`, { pct: (slippageBps / 100).toFixed(1) })]: sum(minOut, receive),
          [t('pendle.q.impact')]: <Money {...(isHigh && { tone: 'bad' })}>{formatPercent(impact, 3)}</Money>,
          [t('pendle.q.via')]: aggregator !== 'VOID' && `${aggregator.toLowerCase()} → Pendle`,
          [t('pendle.q.locked')]:
            locked &&
            t('pendle.q.lockedValue', {
              total: signedText(locked.total, (size) => size.toFixed(2)),
              apy: locked.apy.toFixed(2),
            }),
          [t('pendle.q.impliedAfter')]: impliedApyAfter !== null && formatPercent(impliedApyAfter * 100),
          [t('pendle.q.approval')]:
            approval && t('pendle.q.approvalExact', { sum: sum(approval.amount, spend) }),
          ...homeFeeFact(networkFee, 'monad'),
        }}
      />
      {isHigh && <WarningBox tone="bad">{t('pendle.q.highImpact')}</WarningBox>}
    </>
  )
}
