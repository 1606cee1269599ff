import { near } from '#config/deployment/near.ts'
import { functionCall } from '#core/chains/near/nearActions.ts'
import { TERA_GAS } from '#core/chains/near/nearCosts.ts'
import { unsent } from '#lib/outcome.ts'
import { type JobOutcome, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'
import { type NearSigner, sendNearCall } from '#near/sendNearCall.ts'
import { ensureTokenRegistration } from '#near/swap/engine/registration.ts'

import { buyFlowT as t } from './flowTexts.ts'

/** Never throws. */
export async function withdrawFromIntents(
  signer: NearSigner,
  tokenId: string,
  amountRaw: bigint,
): Promise<JobOutcome> {
  const { nearAddress } = signer.account
  if (!nearAddress || amountRaw <= 0n) return unsent(new UserError(t('nothingToMove')))
  const [registering, moving] = [t('near.buy.registeringToken'), t('near.buy.movingOut')]
  const args = { token: tokenId, receiver_id: nearAddress, amount: String(amountRaw) }
  const withdraw = functionCall('ft_withdraw', args, 100n * TERA_GAS, 1n)
  return runJob(
    [
      {
        label: registering,
        idempotent: true,
        send: (onProgress) =>
          ensureTokenRegistration({ ...signer, onProgress }, tokenId, registering, 30n * TERA_GAS),
      },
      {
        label: moving,
        send: (onProgress) =>
          sendNearCall({ ...signer, onProgress }, near.intentsContract, [withdraw], moving),
      },
    ],
    { onProgress: signer.onProgress },
  )
}
