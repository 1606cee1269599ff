import { feeOfDeal, keepPayment } from '#chains/payments.ts'
import type { CoinPayer } from '#chains/sending/coinSend.ts'
import { feeStatusText, takeFee } from '#chains/serviceFee.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { type OnProgress, orThrow, report } from '#lib/outcome.ts'

import { NATIVE_SWAP_PAIRS } from './core/nativePairs.ts'
import type { NativeFeePlan } from './core/planNativeSwapFee.ts'
import { NATIVE_VENUES } from './nativeVenues.ts'

/** With a hash but not ok, the transfer was or may have been accepted, and wasn't seen through. */
export type NativeFeeResult = { readonly hash: string | undefined } & Awaited<ReturnType<typeof takeFee>>

/** Takes the fee at most once: only an attempt that surely sent nothing is repeated. Never throws. */
export async function collectNativeSwapFee(
  payer: CoinPayer,
  { chain, feeRaw, recipient, bps, job }: NativeFeePlan & { readonly job?: string },
  onProgress?: OnProgress,
): Promise<NativeFeeResult> {
  const { transfer, isUnordered } = NATIVE_VENUES[chain]
  const request = {
    ...payer,
    to: recipient,
    amountText: amountText(feeRaw, NATIVE_SWAP_PAIRS[chain].native.decimals),
  }
  const { id } = payer.account
  const payment = { ...feeOfDeal('native', feeRaw), network: chain, accountId: id, payer: id, job }
  let hash: string | undefined
  let wasOffered = false
  const watch: OnProgress = ({ step }) => {
    wasOffered ||= step === 'broadcasting'
  }
  const sendNativeSwapFee = async () => {
    const outcome = await keepPayment(payment, watch, (told) => transfer(request, { onProgress: told }))
    if (outcome.is !== 'unsent') hash = outcome.hash
    orThrow(outcome)
  }
  report(onProgress, { doing: feeStatusText(bps) })
  const result = await takeFee(sendNativeSwapFee, () =>
    hash || (isUnordered && wasOffered) ? 'unknown' : 'failed',
  )
  return { ...result, hash }
}
