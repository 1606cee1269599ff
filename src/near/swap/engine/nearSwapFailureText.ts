import { humanizeError } from '#app/i18n/humanizeError.ts'
import { isLure } from '#app/i18n/isLure.ts'
import { panicOf } from '#near/sendNearCall.ts'

import { engineT as t } from './texts.ts'

/** Why NEAR or the exchange refused a step, as one short sentence. `failure` is that of a transaction in a block. */
export function nearSwapFailureText({ error, failure }: { error: Error; failure?: string }): string {
  // "Nothing was sent" is no longer true once an earlier step has landed.
  if (failure === undefined)
    return (
      humanizeError(error, t('why.refused')).replace(/\s*Nothing (?:else )?was sent\.$/, '') ||
      t('why.refused')
    )
  const reason = panicOf(failure)
  if (reason && !isLure(reason)) return t('why.panic', { reason })
  return t(/Exceeded the prepaid gas|GasExceeded/i.test(failure) ? 'why.gas' : 'why.refused')
}
