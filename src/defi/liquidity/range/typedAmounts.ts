import { formatUnitsText, parseUnitsText } from '#defi/core/unitsText.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { numToPlain } from '#lib/amounts/scaleDecimal.ts'

import { type Amounts, bothSides, pairedAmount, type Side } from './core/liquidityMath.ts'
import { rangeStatus, type TickRange } from './core/tickMath.ts'
import type { V4Pool } from './v4Reads.ts'

export type AmountTexts = readonly [string, string]

export const NO_AMOUNTS: AmountTexts = ['', '']

export const offeredAmounts = ({ tokens }: V4Pool, texts: AmountTexts): Amounts =>
  bothSides((side) => parseUnitsText(texts[side], tokens[side].decimals))

/** While the price is inside the range, the other field follows the one that is typed in. */
export function afterTyping(
  pool: V4Pool,
  range: TickRange | undefined,
  texts: AmountTexts,
  typed: Side,
  text: string,
): AmountTexts {
  return bothSides((side) => {
    if (side === typed) return text
    if (!range || rangeStatus(pool.tick, range) !== 'in-range') return texts[side]
    if (text === '') return ''
    const paired = pairedAmount(
      pool.sqrtPriceX96,
      range,
      typed,
      parseUnitsText(text, pool.tokens[typed].decimals),
    )
    return numToPlain(Number(displayNumber(paired, pool.tokens[side].decimals).toPrecision(6)))
  })
}

/** "12.5 MON", "0.5 USDC" */
export const amountLines = ({ tokens }: V4Pool, amounts: Amounts): readonly [string, string] =>
  bothSides((side) => `${formatUnitsText(amounts[side], tokens[side].decimals, 6)} ${tokens[side].symbol}`)
