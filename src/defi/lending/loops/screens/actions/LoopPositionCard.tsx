import type { ReactNode } from 'react'

import { Money } from '#app/ui/Money.tsx'
import { Signed } from '#app/ui/Signed.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import { pctText, plainText, signedPctText, usdText } from '#defi/lending/loops/core/figureTexts.ts'
import { loopProfit } from '#defi/lending/loops/core/loopBasis.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { borrowsMon, debtUnitUsd, positionEconomics } from '#defi/lending/loops/core/marketFigures.ts'
import { useLoopSnapshot } from '#defi/lending/loops/markets/useLoopDocuments.ts'
import { readBasis } from '#defi/lending/loops/positions/loopRecords.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { signedText, toneOfSign } from '#lib/format/signedText.ts'

const signed = (amount: number, decimals: number) => signedText(amount, (size) => plainText(size, decimals))

/** Amounts are whole tokens. */
export function LoopPositionCard({
  owner,
  market: known,
  collateral,
  debt,
  health,
  line,
  isExact = true,
  actions,
  children,
}: {
  owner: string
  market: LoopMarket
  collateral: number
  debt: number
  health: string
  line: string
  /** False when its debt is only an estimate. */
  isExact?: boolean
  actions: ReactNode
  children: ReactNode
}) {
  const t = useLoopT()
  const snapshot = useLoopSnapshot().data
  const market = snapshot?.markets.find(({ id }) => id === known.id) ?? known
  const { equity, leverage, netApr } = positionEconomics(market, collateral, debt)
  const unit = borrowsMon(market) ? 'MON' : market.debt.symbol
  const usd = snapshot && unit === 'MON' ? equity * debtUnitUsd(market, snapshot.monUsd) : Number.NaN
  const basis = isExact ? readBasis(owner, market.id) : undefined
  // Without the snapshot the collateral has no price, and the position would read as a total loss.
  const isPriced = market.fairPrice > 0
  const profit = isPriced ? loopProfit(basis, equity) : undefined
  const name = `${market.collateral.symbol} · ${market.protocol}`
  return (
    <PositionCard
      label={name}
      head={{ name, note: line, value: t('pos.health', { hf: health }) }}
      figures={{
        [t('pos.stat.value')]: isPriced ? (
          <>
            {`${plainText(equity)} ${unit}`}
            {Number.isFinite(usd) && <small>{usdText(usd)}</small>}
          </>
        ) : (
          '—'
        ),
        [t('pos.stat.leverage')]: Number.isFinite(leverage) ? `${plainText(leverage)}×` : '—',
        [t('pos.stat.yield')]: isPriced ? (
          <Money tone={toneOfSign(signedPctText(netApr))}>
            {t('pos.stat.yieldV', { apr: pctText(netApr) })}
          </Money>
        ) : (
          '—'
        ),
        [t('pos.stat.profit')]: profit ? (
          <>
            <Signed>{`${signed(profit.amount, 2)} ${unit}`}</Signed>
            <small>{`${signed(profit.pct * 100, 1)}%`}</small>
          </>
        ) : (
          '—'
        ),
      }}
      actions={actions}
    >
      <p className="z-note">{t(basis ? 'pos.stat.note' : 'pos.stat.untracked')}</p>
      {children}
    </PositionCard>
  )
}
