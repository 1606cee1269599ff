import { clamp } from './clamp.ts'
import { factorText } from './figureTexts.ts'

/** Collateral at its redemption rate barely moves against the debt, so less margin is safe. */
export function loopHealthBar(health: number, isRedemptionPriced: boolean) {
  const [good, warn, span] = isRedemptionPriced ? [1.1, 1.04, 0.5] : [1.5, 1.15, 1.5]
  return {
    text: factorText(health),
    percent: clamp(((health - 1) / span) * 100, 0, 100),
    tone: health >= good ? 'good' : health >= warn ? 'wait' : 'bad',
  } as const
}
