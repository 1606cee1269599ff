import type { IntentSource } from '#intents/core/buildSources.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { intentTokenOption } from './intentTokenOption.ts'

export const intentSourceOption = ({ token, balance }: Pick<IntentSource, 'token' | 'balance'>) => ({
  ...intentTokenOption(token),
  sub: formatAmount(balance, 6),
})
