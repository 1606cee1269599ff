import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { monadClient } from '#chains/mail/monadChain.ts'
import { SOCIAL_MAX_FEE_PER_GAS } from '#core/social/limits.ts'
import type { Fees } from '#core/social/transactionFields.ts'
import { UserError } from '#lib/UserError.ts'

import { t } from './texts.ts'

/** What every transaction of a persona offers for gas. Throws when the network names no fee or an absurd one. */
export async function guardedFees(): Promise<Fees> {
  const fees = await networkFees(monadClient())
  const maxFeePerGas = feeCap(fees)
  if (!maxFeePerGas || maxFeePerGas <= 0n) throw new UserError(t('noFee'))
  if (maxFeePerGas > SOCIAL_MAX_FEE_PER_GAS) throw new UserError(t('feeTooHigh'))
  const tip = fees.type === 'legacy' || fees.maxPriorityFeePerGas < 0n ? 0n : fees.maxPriorityFeePerGas
  return { maxFeePerGas, maxPriorityFeePerGas: tip < maxFeePerGas ? tip : maxFeePerGas }
}
