/*
 * Sums up a loop's money figures: position, debt, yearly return and time to break even, with a
 * payout line where the entry has one. Amounts are in the market's debt coin, and `unitUsd` is the
 * price that turns them into dollars.
 */
import { Facts } from '#app/ui/Facts.tsx'
import { compactText, daysText, pctText, usdText } from '#defi/lending/loops/core/figureTexts.ts'
import { LOOP_FEE_BPS } from '#defi/lending/loops/core/loopKinds.ts'
import { type BoardEntry, netAprOf } from '#defi/lending/loops/core/model/buildLoopBoard.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'

const stat = (value: string, sub: string) => (
  <>
    {value}
    <small>{sub}</small>
  </>
)

export function LoopReturns({ entry, unitUsd }: { entry: BoardEntry; unitUsd: number }) {
  const t = useLoopT()
  const { kind, borrowBack, payout } = entry
  const { market, quote } = entry.pick
  const sym = market.debt.symbol
  const amount = (value: number) => `${compactText(value)} ${sym}`
  const priced = (value: number) => stat(amount(value), usdText(value * unitUsd))
  // Basis points divided by 100 give a percentage, so 25 becomes 0.25.
  const fee = { fee: (LOOP_FEE_BPS[kind] / 100).toFixed(2), amt: amount(quote.costs.zelvarFee) }
  // The debt is the borrowed amount for a borrow-back and the quote's debt otherwise. The yearly
  // figure is the net rate times the equity: 0.08 on 500 gives 40.
  return (
    <>
      <Facts
        facts={{
          [t('stat.position')]: priced(quote.collateralValue),
          [t('stat.debt')]: stat(
            amount(borrowBack?.monInHand ?? quote.debt),
            t('stat.borrowRate', { r: pctText(quote.borrowAprAfter) }),
          ),
          [t('stat.perYear')]: priced(netAprOf(entry) * quote.equity),
          [t('stat.breakeven')]: stat(t('days', { n: daysText(quote.breakevenDays) }), t('stat.fee', fee)),
        }}
      />
      {payout && (
        <p className="z-note">
          <b>{t('payout.title')}</b>{' '}
          {t('payout.body', { amt: compactText(payout.perPeriod), sym, year: compactText(payout.perYear) })}
        </p>
      )}
    </>
  )
}
