/*
 * Shows a loan's health as a gauge, with its collateral, debt and remaining room to borrow, and
 * warns when health gets low. `gaugeOf` turns a health factor into gauge props and is also used
 * for projections beside amount fields.
 */
import { Figures } from '#app/ui/Figures.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { type Health, HealthGauge } from '#app/ui/trade/HealthGauge.tsx'
import { fmtUsd, wholePercent } from '#defi/lending/markets/core/figures.ts'
import { fmtHealth, healthBarPct, type HealthFactor, healthTone } from '#defi/lending/markets/core/health.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import { useLendT } from './texts.ts'

/**
 * Maps the tones of health to those of the gauge; without a rating the gauge gets no tone.
 */
const TONES = { none: undefined, safe: 'good', warn: 'wait', danger: 'bad' } as const

export const gaugeOf = (health: HealthFactor): Health => ({
  text: fmtHealth(health),
  percent: healthBarPct(health),
  tone: TONES[healthTone(health)],
})

interface Loan {
  hf: HealthFactor
  collateral: number
  debt: number
  headroom: number
}

/** `loan` is missing when it couldn't be read. */
export function HealthBar({
  loan,
  unit = 'USD',
  extra,
}: {
  loan: Loan | undefined
  unit?: string | undefined
  extra?: string | undefined
}) {
  const t = useLendT()
  const money = (value: number | undefined) =>
    unit === 'USD' ? fmtUsd(value) : `${formatFineAmount(value, 2)} ${unit}`
  // Null covers both a missing loan and one without a health factor. The gauge still tells them
  // apart, as it gets undefined for a missing loan.
  const hf = loan?.hf ?? null
  // The warning below gives the fall in collateral value that would bring health to 1, as `1 - 1 /
  // hf`: at 1.25 that is 20%. The check on `hf` there keeps null out of the division.
  const tone = healthTone(hf)
  return (
    <Pane>
      <HealthGauge
        label={t('lend.hf.label')}
        health={loan && gaugeOf(hf)}
        ends={[t('lend.hf.liquidation'), '3.0+']}
      />
      <Figures
        figures={{
          [t('lend.hf.collateral')]: money(loan?.collateral),
          [t('lend.hf.debt')]: money(loan?.debt),
          [t('lend.hf.canBorrow')]: money(loan?.headroom),
        }}
      />
      {tone === 'danger' && <Notice tone="bad">{t('lend.hf.danger')}</Notice>}
      {hf && tone === 'warn' ? (
        <Notice tone="wait" icon="warn">
          {t('lend.hf.warn', { pct: wholePercent(1 - 1 / hf) })}
        </Notice>
      ) : null}
      {extra && <p className="z-note">{extra}</p>}
    </Pane>
  )
}
