import { troubleOf } from '#app/ui/flow/endingOf.ts'
import type { Trouble } from '#app/ui/flow/flow.ts'
import type { IntentTrade } from '#intents/openOrder.ts'

import { nearIntentsT as t } from './texts.ts'

/** The service has no error code for it, and words it in several ways. */
const CONFIDENTIAL_OFF = /confidential|authenticat|invite|invalid token|unauthori|\(40[13]\)/i

export function quoteFailure(
  error: unknown,
  trade: IntentTrade | undefined,
  fallback: 'ni.noQuote' | 'ni.cantCreate',
): Trouble {
  const isOff =
    trade?.confidentiality === 'basic' && error instanceof Error && CONFIDENTIAL_OFF.test(error.message)
  return isOff ? { why: t('ni.confidentialOff') } : troubleOf(error, t(fallback))
}
