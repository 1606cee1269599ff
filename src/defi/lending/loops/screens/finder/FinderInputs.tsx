import { NumberField } from '#app/ui/NumberField.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { compactText, usdText } from '#defi/lending/loops/core/figureTexts.ts'
import type { LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import { RISK_PROFILES, type RiskProfile } from '#defi/lending/loops/core/model/leverage.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { asNumber } from '#lib/asValue.ts'

const UNITS = ['MON', 'USD'] as const
const HORIZON_CHOICES = [30, 90, 180, 365]

export interface Wanted {
  readonly amount: string
  readonly unit: (typeof UNITS)[number]
  readonly profile: RiskProfile
  readonly horizonDays: number
  readonly kind: LoopKind
  readonly marketId: string | undefined
}

export const FIRST_AMOUNT = '1000'

export const dollarsOf = ({ amount, unit }: Wanted, monUsd: number): number =>
  (asNumber(amount) ?? 0) * (unit === 'MON' ? monUsd : 1)

export function FinderInputs({
  wanted,
  monUsd,
  disabled,
  onChange,
}: {
  wanted: Wanted
  monUsd: number
  disabled: boolean
  onChange: (change: Partial<Wanted>) => void
}) {
  const t = useLoopT()
  const dollars = dollarsOf(wanted, monUsd)
  const other = wanted.unit === 'MON' ? usdText(dollars) : `${compactText(dollars / monUsd)} MON`
  return (
    <>
      <NumberField
        label={t('input.amount')}
        unit={wanted.unit}
        value={wanted.amount}
        proposed={wanted.amount === FIRST_AMOUNT}
        note={`≈ ${other} · MON ${usdText(monUsd)}`}
        disabled={disabled}
        onChange={(amount) => onChange({ amount })}
      />
      <Segments
        label={t('input.unit')}
        choices={UNITS.map((id) => ({ id, text: id }))}
        chosen={wanted.unit}
        disabled={disabled}
        onChoose={(unit) => onChange({ unit })}
      />
      <Section title={t('input.risk')}>
        <Segments
          label={t('input.risk')}
          choices={RISK_PROFILES.map((id) => ({ id, text: t(`profile.${id}`) }))}
          chosen={wanted.profile}
          disabled={disabled}
          onChoose={(profile) => onChange({ profile })}
        />
      </Section>
      <Section title={t('input.horizon')}>
        <Segments
          label={t('input.horizon')}
          choices={HORIZON_CHOICES.map((n) => ({ id: n, text: t('days', { n }) }))}
          chosen={wanted.horizonDays}
          disabled={disabled}
          onChoose={(horizonDays) => onChange({ horizonDays })}
        />
      </Section>
    </>
  )
}
