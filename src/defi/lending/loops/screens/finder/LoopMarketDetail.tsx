/*
 * Shows one ranked loop in full and lets the person adjust its leverage or borrowed share. The
 * sliders' values are local state that starts from the ranked entry; each render evaluates the
 * loop again with them and builds a new entry of the same shape. Returns, safety, charts, ways to
 * close and risks all read that new entry, so they agree with each other and with what `action` is
 * given.
 */
import { type ReactNode, useState } from 'react'

import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Slider } from '#app/ui/Slider.tsx'
import { compactText, pctText } from '#defi/lending/loops/core/figureTexts.ts'
import { isLeveraged, LOOP_FEE_BPS } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopHistoryPoint } from '#defi/lending/loops/core/LoopMarket.ts'
import { type BoardEntry, netAprOf } from '#defi/lending/loops/core/model/buildLoopBoard.ts'
import { closeOptions } from '#defi/lending/loops/core/model/closeOptions.ts'
import { evaluateLoop } from '#defi/lending/loops/core/model/evaluateLoop.ts'
import { LEAST_LEVERAGE, leverageBounds, type RiskProfile } from '#defi/lending/loops/core/model/leverage.ts'
import { payoutPreview } from '#defi/lending/loops/core/model/projections.ts'
import { quoteBorrowBack } from '#defi/lending/loops/core/model/quoteBorrowBack.ts'
import type { ChosenLoop } from '#defi/lending/loops/send/LoopSequence.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'

import { LoopCharts } from './LoopCharts.tsx'
import { titleOf } from './LoopMarketRows.tsx'
import { LoopReturns } from './LoopReturns.tsx'
import { CloseWays, LoopSafety, RiskList } from './LoopRisks.tsx'
import { ReturnParts } from './ReturnParts.tsx'

export function LoopMarketDetail({
  entry: ranked,
  profile,
  horizonDays,
  unitUsd,
  history,
  action,
}: {
  entry: BoardEntry
  profile: RiskProfile
  horizonDays: number
  unitUsd: number
  history: readonly LoopHistoryPoint[]
  action: (chosen: ChosenLoop) => ReactNode
}) {
  const t = useLoopT()
  const { kind } = ranked
  const { market } = ranked.pick
  const { equity } = ranked.pick.quote
  const zelvarFeeBps = LOOP_FEE_BPS[kind]
  // Only the starting value is taken from the ranking. A later ranking of the same market does not
  // move the slider; the parent remounts this component by key when the market, kind or profile
  // changes.
  const [leverage, setLeverage] = useState(ranked.pick.quote.leverage)
  // The ranked share is net of the fee, so the fee is divided out to get the slider's share: with
  // 50 basis points, 0.597 / 0.995 gives 0.6. Without a borrow-back this is 0 and is not passed
  // on.
  const [share, setShare] = useState((ranked.borrowBack?.liquidShare ?? 0) / (1 - zelvarFeeBps / 10_000))

  // The equity still comes from the ranked entry, so a new amount takes effect at once while the
  // chosen leverage stays.
  const pick = evaluateLoop(market, equity, profile, { zelvarFeeBps, horizonDays, leverage })
  // Stays absent when the ranked entry has none, which also hides its slider and leaves
  // `borrowShare` unset.
  const borrowBack = ranked.borrowBack && quoteBorrowBack(market, equity, { share, zelvarFeeBps })
  // For a borrow-back, the ways to close are worked out on the amount actually borrowed at the
  // chosen share, not on the loop quote's debt. The optional parts are spread in only where they
  // exist, so their keys are otherwise missing and not undefined.
  const entry: BoardEntry = {
    kind,
    pick,
    close: closeOptions(market, { ...pick.quote, debt: borrowBack?.monInHand ?? pick.quote.debt }),
    ...(borrowBack && { borrowBack }),
    ...(ranked.payout && { payout: payoutPreview(pick.quote) }),
  }
  // Both depend on the profile: `max` ends the slider, while `suggested` is just a mark on it.
  const { max, suggested } = leverageBounds(market, profile)
  const sym = market.debt.symbol
  // A stack has no debt, so it gets neither the safety panel nor the ways to close.
  const borrows = kind !== 'stack'
  // The share slider ends slightly below the market's `ltv`: at 0.8 it stops at 0.796. The
  // breakdown of the return is left out for a borrow-back.
  return (
    <>
      <Section title={t(`kind.${kind}`)} aside={<b className="z-head z-money">{pctText(netAprOf(entry))}</b>}>
        <div className="z-group">
          <p className="z-ends">
            <span>{`${titleOf(entry)} · ${market.protocol}`}</span>{' '}
            <span>{t('detail.netOver', { days: horizonDays })}</span>
          </p>
          <Pane>
            <p className="z-note">{market.label}</p>
            {isLeveraged(kind) && (
              <Slider
                label={`${t('sim.leverage')} ${leverage.toFixed(2)}×`}
                value={leverage}
                least={LEAST_LEVERAGE}
                most={max}
                step={0.01}
                marks={[
                  { value: 1, text: '1×' },
                  { value: suggested, text: t('sim.suggested', { lev: suggested.toFixed(2) }) },
                  { value: max, text: t('sim.max', { lev: max.toFixed(2) }) },
                ]}
                onChange={setLeverage}
              />
            )}
            {borrowBack && (
              <>
                <Slider
                  label={`${t('sim.monBack')} ${compactText(borrowBack.monInHand)} ${sym} (${pctText(borrowBack.liquidShare, 0)})`}
                  value={share}
                  least={0.05}
                  most={market.ltv * 0.995}
                  step={0.005}
                  onChange={setShare}
                />
                <p className="z-note">
                  {t('bb.explain', {
                    mon: compactText(borrowBack.monInHand),
                    sym,
                    cost: compactText(borrowBack.yearlyBorrowCost),
                  })}
                </p>
              </>
            )}
            <LoopReturns entry={entry} unitUsd={unitUsd} />
          </Pane>
        </div>
      </Section>
      {borrows && <LoopSafety entry={entry} />}
      {action({ kind, market, leverage, equity, borrowShare: borrowBack && share })}
      {!borrowBack && <ReturnParts entry={entry} horizonDays={horizonDays} />}
      <LoopCharts entry={entry} horizonDays={horizonDays} history={history} />
      {borrows && <CloseWays entry={entry} />}
      <RiskList pick={pick} />
    </>
  )
}
