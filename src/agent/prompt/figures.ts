// Numbers as the model reads them.

import { englishNumber } from '#lib/format/englishNumber.ts'
import { signedText } from '#lib/format/signedText.ts'

export const figure = (value: number, places = 6): string =>
  englishNumber(value, { maximumFractionDigits: places })

export const dollars = (usd: number): string => `$${figure(usd, usd >= 100 ? 0 : 2)}`

/** " ($12.5)", or nothing when the value isn't known. */
export const worth = (usd: number | null | undefined): string =>
  typeof usd === 'number' ? ` (${dollars(usd)})` : ''

export const signedPercent = (percent: number): string =>
  signedText(percent, (size) => `${size.toFixed(1)}%`, ['-', '+'])
