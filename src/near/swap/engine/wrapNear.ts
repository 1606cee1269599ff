import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { functionCall, storageDeposit } from '#core/chains/near/nearActions.ts'
import { TERA_GAS } from '#core/chains/near/nearCosts.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { type NearSigner, sendNearCall } from '#near/sendNearCall.ts'

import { REGISTRATION_GAS, registrationDepositFor } from './registration.ts'
import { engineT as t } from './texts.ts'

export const WRAP_GAS = 20n * TERA_GAS
export const UNWRAP_GAS = 50n * TERA_GAS

export async function wrapNear(signer: NearSigner, yocto: bigint): Promise<NearOutcome> {
  const { nearAddress } = signer.account
  const deposit = await registrationDepositFor(nearAddress, WRAP_NEAR, signer.fetch)
  const register = deposit > 0n ? [storageDeposit(nearAddress, deposit, REGISTRATION_GAS)] : []
  const wrap = functionCall('near_deposit', {}, WRAP_GAS, yocto)
  return sendNearCall(signer, WRAP_NEAR, [...register, wrap], t('near.wrapping'))
}

export function unwrapNear(signer: NearSigner, yocto: bigint): Promise<NearOutcome> {
  const unwrap = functionCall('near_withdraw', { amount: String(yocto) }, UNWRAP_GAS, 1n)
  return sendNearCall(signer, WRAP_NEAR, [unwrap], t('near.unwrapping'))
}
