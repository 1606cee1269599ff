import type { IntentSource } from '#intents/core/buildSources.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { intentTokenOption } from './intentTokenOption.ts'

/** A holding that can pay, for the picker: its coin and how much there is. */
export const intentSourceOption = ({ token, balance }: Pick<IntentSource, 'token' | 'balance'>) => ({
  ...intentTokenOption(token),
  sub: formatAmount(balance, 6),
})
