import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { IntentTrade } from '#intents/openOrder.ts'

import { nearIntentsT as t } from './texts.ts'

/** The service has no error code for it, and words it in several ways. */
const CONFIDENTIAL_OFF = /confidential|authenticat|invite|invalid token|unauthori|\(40[13]\)/i

export function quoteFailure(
  error: unknown,
  trade: IntentTrade | undefined,
  fallback: 'ni.noQuote' | 'ni.cantCreate',
): string {
  const isOff =
    trade?.confidentiality === 'basic' && error instanceof Error && CONFIDENTIAL_OFF.test(error.message)
  return isOff ? t('ni.confidentialOff') : humanizeError(error, t(fallback))
}
