import { FEE_BPS, FEE_RECIPIENT_NATIVE, feeOf } from '#core/chains/fees.ts'

import type { NativeChain } from './nativePairs.ts'

/** In base units of the chain's coin: `inputRaw` is what the person gives, `swapRaw` what the router gets of it. */
export interface NativeFeePlan {
  readonly chain: NativeChain
  readonly inputRaw: bigint
  readonly feeRaw: bigint
  readonly swapRaw: bigint
  readonly recipient: string
  readonly bps: number
}

export function planNativeSwapFee(
  chain: NativeChain,
  inputRaw: bigint,
  recipients = FEE_RECIPIENT_NATIVE,
  bps = FEE_BPS,
): { ok: true; plan: NativeFeePlan } | { ok: false; reason: 'unsupported' | 'noRecipient' | 'tooSmall' } {
  const recipient = recipients[chain]?.trim()
  if (!recipient) return { ok: false, reason: 'noRecipient' }
  if (!Number.isInteger(bps) || bps < 1 || bps > FEE_BPS) return { ok: false, reason: 'unsupported' }
  const feeRaw = feeOf(inputRaw, bps)
  if (feeRaw === 0n) return { ok: false, reason: 'tooSmall' }
  return { ok: true, plan: { chain, inputRaw, feeRaw, swapRaw: inputRaw - feeRaw, recipient, bps } }
}
