import { lookAtPayment } from '#chains/lookAtPayment.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { assertTold } from '#chains/once.ts'
import { keepPayment } from '#chains/payments.ts'
import { repeatedPayment } from '#chains/repeat/repeatedPayment.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { unsent } from '#lib/outcome.ts'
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
  try {
    // One that no node knows leaves its nonce to this one, so that only one of them can land.
    if (earlier?.is !== 'open' || (await lookAtPayment(earlier.payment)).is === 'pending')
      await assertTold(earlier)
  } catch (error) {
    return unsent(error)
  }
  return keepPayment(payment, signer.onProgress, (onProgress) => stake({ ...signer, onProgress }))
}
