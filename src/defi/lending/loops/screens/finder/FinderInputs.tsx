/*
 * Draws the amount, risk and horizon inputs and sends each edit upwards as a partial `Wanted` for
 * the parent to merge. Only the choice between coin and dollars is kept here; the rest arrives as
 * props. The amount comes in already expressed in the market's coin, and an edit goes out as the
 * raw text with its coin and unit, so no typed text is converted here.
 */
import { useState } from 'react'

import { AmountField } from '#app/ui/AmountField.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { compactText, usdText } from '#defi/lending/loops/core/figureTexts.ts'
import { dollarText, type LoopCoin, type TypedAmount } from '#defi/lending/loops/core/loopAmount.ts'
import type { LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import { RISK_PROFILES, type RiskProfile } from '#defi/lending/loops/core/model/leverage.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { formatAmount } from '#lib/format/amount.ts'

import type { DepositCoin } from './useDepositCoins.ts'

const HORIZON_CHOICES = [30, 90, 180, 365]

export interface Wanted {
  /** Absent while the person has typed nothing. */
  readonly typed: TypedAmount | undefined
  readonly profile: RiskProfile
  readonly horizonDays: number
  readonly kind: LoopKind
  /**
   * Absent until a market row is chosen, and cleared again when another kind is picked.
   */
  readonly marketId: string | undefined
}

export function FinderInputs({
  wanted,
  typed,
  coin,
  amount,
  held,
  disabled,
  onChange,
}: {
  wanted: Wanted
  /** `wanted.typed`, or what the panel was opened with. */
  typed: TypedAmount | undefined
  /** What the chosen market takes. */
  coin: LoopCoin
  amount: string
  held: DepositCoin | undefined
  disabled: boolean
  onChange: (change: Partial<Wanted>) => void
}) {
  const t = useLoopT()
  // Switching the unit changes only the display. The typed amount keeps the unit it was entered in
  // until the next edit sends the new one.
  const [inUsd, setInUsd] = useState(false)
  const dollars = dollarText(coin, typed, amount)
  // The same amount in the unit that is not being edited: 2 coins at 3 dollars show 6 dollars in
  // coin mode, and 2 with the coin's symbol in dollar mode.
  const other = inUsd ? `${compactText(Number(amount))} ${coin.symbol}` : usdText(Number(amount) * coin.usd)
  // An empty text counts as no maximum, so no handler is passed. A maximum goes up in coin units
  // even while dollars are shown, because `most` is a coin amount.
  const most = held?.most
  return (
    <>
      <AmountField
        label={t('input.amount')}
        coin={inUsd ? 'USD' : coin.symbol}
        value={inUsd ? dollars : amount}
        proposed={wanted.typed === undefined}
        balance={held ? formatAmount(inUsd ? held.held * coin.usd : held.held) : '—'}
        onMax={most ? () => onChange({ typed: { text: most, coin, inUsd: false } }) : undefined}
        note={`≈ ${other} · ${coin.symbol} ${usdText(coin.usd)}`}
        disabled={disabled}
        onChange={(text) => onChange({ typed: { text, coin, inUsd } })}
      />
      <Segments
        label={t('input.unit')}
        choices={[
          { id: 'coin', text: coin.symbol },
          { id: 'usd', text: 'USD' },
        ]}
        chosen={inUsd ? 'usd' : 'coin'}
        disabled={disabled}
        onChoose={(id) => setInUsd(id === 'usd')}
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
