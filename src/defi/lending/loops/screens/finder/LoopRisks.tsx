/*
 * Explains what can go wrong with a loop, in three separate panels: how near it is to liquidation,
 * what each way of closing costs and returns, and how its risk score adds up. They hold no state
 * and only put into words what the entry already carries, so they follow the detail view's
 * sliders.
 */
import { Facts } from '#app/ui/Facts.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { HealthGauge } from '#app/ui/trade/HealthGauge.tsx'
import { compactText, daysText, pctText } from '#defi/lending/loops/core/figureTexts.ts'
import { loopHealthBar } from '#defi/lending/loops/core/healthBar.ts'
import type { BoardEntry } from '#defi/lending/loops/core/model/buildLoopBoard.ts'
import type { LoopPick } from '#defi/lending/loops/core/model/evaluateLoop.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'

import { RISK_TONES } from './LoopMarketRows.tsx'

export function LoopSafety({
  entry: {
    borrowBack,
    pick: { market, quote },
  },
}: {
  entry: BoardEntry
}) {
  const t = useLoopT()
  // A borrow-back brings its own values for these three, which must replace those of the quote.
  // The warnings below still come from the quote.
  const { healthFactor, depegToLiquidation, daysToRateLiquidation } = borrowBack ?? quote
  // Decides both how the gauge is built and which notice follows: one on the exchange rate, or one
  // with the price drop that leads to liquidation.
  const isRedemptionPriced = market.oracle === 'exchange-rate'
  // `flatMap` lets a flag vanish by returning an empty array, while a text stays as one entry. The
  // own-borrow warning is set apart because it needs the rate before and after; the others need
  // only their key.
  const warnings = quote.warnings.flatMap((flag) => {
    if (flag === 'borrow-costs-more-than-yield') return []
    if (flag !== 'own-borrow-moves-rate') return t(`warn.${flag}`)
    return t('warn.own-borrow-moves-rate', {
      r: pctText(quote.borrowAprAfter),
      was: pctText(market.debt.borrowApr),
    })
  })
  // An infinite number of days means that interest alone does not bring liquidation, so the
  // reassuring notice is shown. The warnings use their text as React key and therefore have to
  // differ.
  return (
    <Pane>
      <HealthGauge label={t('safety.hf')} health={loopHealthBar(healthFactor, isRedemptionPriced)} />
      {isRedemptionPriced ? (
        <Notice icon="info">{t('safety.exRate', { sym: market.collateral.symbol })}</Notice>
      ) : (
        <Notice icon="warn">{t('safety.market', { drop: pctText(depegToLiquidation, 0) })}</Notice>
      )}
      {Number.isFinite(daysToRateLiquidation) ? (
        <Notice tone="bad">{t('safety.rateDays', { days: daysText(daysToRateLiquidation) })}</Notice>
      ) : (
        <Notice>{t('safety.rateOk')}</Notice>
      )}
      {warnings.map((warning) => (
        <Notice key={warning} tone="wait" icon="warn">
          {warning}
        </Notice>
      ))}
    </Pane>
  )
}

export function CloseWays({
  entry: {
    close,
    pick: { market },
  },
}: {
  entry: BoardEntry
}) {
  const t = useLoopT()
  const sym = market.debt.symbol
  // Each way shows one received coin. A nonzero `lst` takes precedence and is labelled with the
  // collateral's symbol; with `lst` at 0 and `mon` at 12, the row shows 12 in the debt coin.
  return (
    <Section title={t('close.title')}>
      <div className="z-group">
        <Rows>
          {close.map(({ mode, receive: { mon, lst }, cost, waitHours }) => (
            <Row
              key={mode}
              wholeNote
              name={t(`close.${mode}`)}
              note={`${waitHours > 0 ? t('close.wait', { h: Math.round(waitHours) }) : t('close.now')} · ${t('close.cost', { amt: compactText(cost), sym })}`}
              value={compactText(lst || mon)}
              under={lst > 0 ? market.collateral.symbol : sym}
            />
          ))}
        </Rows>
        <p className="z-note">{t('close.free')}</p>
      </div>
    </Section>
  )
}

export function RiskList({
  pick: {
    market: { exec, notes = [] },
    risk,
    riskLevel,
    riskParts,
  },
}: {
  pick: LoopPick
}) {
  const t = useLoopT()
  // The parts are keyed by their translated label, so two with the same label would merge into
  // one. `exec` and its fields are optional, and an empty setup list or a hold time of 0 adds no
  // line. The hold time is rounded to minutes: 90 seconds show as 2.
  return (
    <Section title={t('risk.title')} aside={<Tag tone={RISK_TONES[riskLevel]}>{`${risk}/100`}</Tag>}>
      <Pane>
        <Facts
          facts={Object.fromEntries(riskParts.map(({ key, points }) => [t(`riskPart.${key}`), `+${points}`]))}
        />
        {exec?.setup?.length ? <p className="z-note">{t('setup.note', { n: exec.setup.length })}</p> : null}
        {exec?.minHoldSec ? (
          <p className="z-note">{t('setup.hold', { min: Math.round(exec.minHoldSec / 60) })}</p>
        ) : null}
        {notes.length > 0 && (
          <More title={t('notes')}>
            {notes.map((note) => (
              <p key={note} className="z-note">
                {note}
              </p>
            ))}
          </More>
        )}
      </Pane>
    </Section>
  )
}
