/*
 * Wraps one update of a hidden balance as a step for the sender of Monad calls. Building the step
 * reads nothing: the work begins when the sender runs `call`.
 */
import type { Hex } from '#lib/encoding/hex.ts'
import type { PreparedUpdate } from '#privacy/confidential/ConfidentialVersion.ts'
import { type ConfidentialToken, hiddenPayment } from '#privacy/confidential/confidentialTokens.ts'
import type { MonadStep } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

import { updateOnce } from './updateOnce.ts'

/** One proven update: looked at, proved and sent, unless an earlier one may still land. */
export function updateStep(
  { token }: Pick<ConfidentialToken, 'token'>,
  { wrapper, prepare }: UpdateToSend,
): MonadStep {
  return {
    label: t('step.update'),
    record: hiddenPayment(token),
    once: updateOnce(wrapper),
    wouldRevert: () => t('changedMeanwhile'),
    // `prepare` runs in here and not beforehand, so a step that is run again prepares anew instead
    // of proving the earlier result.
    call: async (onStep) => {
      onStep(t('step.reading'))
      return (await prepare()).prove(onStep)
    },
  }
}

interface UpdateToSend {
  readonly wrapper: Hex
  readonly prepare: () => Promise<PreparedUpdate>
}
