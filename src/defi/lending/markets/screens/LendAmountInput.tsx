/*
 * An amount field with its button, fee facts, projected health and the news of its own action. The
 * text typed drives everything: it is parsed to a number for checks and projection, but passed on
 * as text to `act`. Running goes through the screen's shared action, so another control's action
 * can block this one.
 */
import { useState } from 'react'

import { Facts } from '#app/ui/Facts.tsx'
import { ActionField } from '#app/ui/trade/ActionField.tsx'
import { HealthGauge } from '#app/ui/trade/HealthGauge.tsx'
import { ALL, valueOf } from '#defi/lending/markets/core/amounts.ts'
import type { HealthFactor } from '#defi/lending/markets/core/health.ts'
import { useActFee } from '#defi/useActFee.ts'
import type { Lender, LendOutcome } from '#defi/lending/markets/sendLendTx.ts'

import { ActionNews } from './ActionNews.tsx'
import { gaugeOf } from './HealthBar.tsx'
import { useLendT } from './texts.ts'
import { useLendControl } from './useLendAction.ts'

interface Projection {
  now: HealthFactor
  /**
   * Undefined means nothing can be projected; null is a health factor too, so the two must not be
   * merged.
   */
  after: (amount: number) => HealthFactor | undefined
  /** The button is red below this. */
  riskyBelow: number
}

export interface LendField {
  verb: string
  symbol: string
  placeholder: string
  /** What "Max" fills in: plain decimal text, or `ALL`. */
  max: string
  /** `after` is missing while nothing is projected. */
  hint: (text: string, after: HealthFactor | undefined) => string
  /**
   * Without it, no amount is refused as too much.
   */
  fits?: (text: string) => boolean
  health?: Projection | undefined
  disabled?: boolean
  act: (lender: Lender, amount: string) => Promise<LendOutcome>
}

export function LendAmountInput({
  verb,
  symbol,
  placeholder,
  max,
  hint,
  fits,
  health,
  disabled = false,
  act,
}: LendField) {
  const t = useLendT()
  const [text, setText] = useState('')
  const { account, blocked, own, start } = useLendControl()
  const [emptiedAfter, setEmptiedAfter] = useState<object>()
  // Empties the field once per finished action. The ending is remembered by identity, because
  // state set during render renders again, and without the memory this would repeat without end
  // and wipe whatever is typed next.
  if (own?.ending?.is === 'done' && own.ending !== emptiedAfter) {
    setEmptiedAfter(own.ending)
    setText('')
  }

  const amount = valueOf(text)
  const after = amount > 0 ? health?.after(amount) : undefined
  // `ALL` is a marker rather than a number, so it is let through on its own.
  const isReady = !disabled && (text === ALL || amount > 0)
  // The fee is asked for only once the amount is usable and fits; undefined holds it back. `ready`
  // below doesn't look at `fits`: an amount that is too large shows as an error there.
  const review = useActFee(
    account,
    isReady && fits?.(text) !== false ? [verb, symbol, text] : undefined,
    (lender) => act(lender, text),
  )
  // Only a numeric result gets a second gauge and the risk check. With `riskyBelow` at 1.5, an
  // outcome of 1.4 turns the button risky and exactly 1.5 doesn't.
  const projected = health && typeof after === 'number' && { ...health, after }
  return (
    <>
      <ActionField
        label={`${verb} ${symbol}`}
        placeholder={placeholder}
        value={text === ALL ? t('lend.all') : text}
        onChange={setText}
        onMax={() => setText(max)}
        verb={verb}
        onAct={() => start(review.act)}
        ready={!blocked && isReady}
        busy={own?.busy ?? false}
        risky={projected ? projected.after < projected.riskyBelow : false}
        note={hint(text, after)}
        error={
          amount > 0 && !disabled && !(own?.blocked ?? false) && fits?.(text) === false
            ? t('lend.tooMuch')
            : undefined
        }
      />
      <Facts facts={review.facts} />
      {projected && (
        <HealthGauge
          label={t('lend.hf.after')}
          health={gaugeOf(projected.now)}
          after={gaugeOf(projected.after)}
        />
      )}
      <ActionNews action={own} />
    </>
  )
}
