/*
 * Breaks the net rate into bars for yield, supply, incentives, borrowing and costs. The total is
 * the quote's own net figure and is not summed from the bars.
 */
import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { AprBars } from '#app/ui/trade/AprBars.tsx'
import { signedPctText } from '#defi/lending/loops/core/figureTexts.ts'
import type { BoardEntry } from '#defi/lending/loops/core/model/buildLoopBoard.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'

export function ReturnParts({ entry: { pick }, horizonDays }: { entry: BoardEntry; horizonDays: number }) {
  const t = useLoopT()
  const { collateral, debt } = pick.market
  const { apr } = pick.quote
  // The yield and cost bars stay even at 0, while the three between them are dropped when they are
  // exactly 0. The order here is the order in which the bars are passed on.
  const bars = [
    { label: t('bd.yield', { sym: collateral.symbol }), value: apr.collateralYield },
    ...[
      { label: t('bd.supply'), value: apr.collateralSupply },
      { label: t('bd.incentives'), value: apr.incentives },
      { label: t('bd.borrow', { sym: debt.symbol }), value: apr.borrowCost },
    ].filter(({ value }) => value !== 0),
    { label: t('bd.costs', { days: horizonDays }), value: apr.entryExitCostAnnualised },
  ]
  return (
    <Section title={t('bd.title')}>
      <Pane>
        <AprBars bars={bars} total={{ label: t('bd.net'), value: apr.net }} format={signedPctText} />
      </Pane>
    </Section>
  )
}
