import { lookAtPayment } from '#chains/lookAtPayment.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { keepPayment, markSeen } from '#chains/payments.ts'
import { repeatedPayment } from '#chains/repeat/repeatedPayment.ts'
import { sendingT as t } from '#chains/texts.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import type { NearSigner } from '#near/sendNearCall.ts'

/** Stakes with its payment in the list, and not while an equal stake lands, nor right after one that landed unseen. */
export async function keepStake(
  signer: NearSigner,
  yocto: bigint,
  stake: (signer: NearSigner) => Promise<NearOutcome>,
): Promise<NearOutcome> {
  const { id: accountId, nearAddress: payer } = signer.account
  const payment = {
    network: 'near',
    accountId,
    payer,
    to: '',
    coin: { address: 'native', symbol: 'NEAR' },
    amount: displayNumber(yocto, 24),
    use: 'stake',
  } as const
  const earlier = await repeatedPayment(payment)
  if (earlier?.is === 'arrived') {
    await markSeen(earlier.payment.id).catch(() => undefined)
    return unsent(new UserError(t('onceLanded'), { code: 'earlier-landed' }))
  }
  // One that no node knows leaves its nonce to this one, so that only one of them can land.
  if (earlier && (await lookAtPayment(earlier.payment)).state === 'pending')
    return unsent(new UserError(t('onceOpen'), { code: 'earlier-open' }))
  return keepPayment(payment, signer.onProgress, (onProgress) => stake({ ...signer, onProgress }))
}
