import {
  getNearStorageBalance,
  getNearStorageMin,
  nearStorageDepositFor,
} from '#chains/near/nearTokenReads.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { storageDeposit } from '#core/chains/near/nearActions.ts'
import { NEAR_STORAGE_MIN_FALLBACK, TERA_GAS } from '#core/chains/near/nearCosts.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { type NearSigner, sendNearCall } from '#near/sendNearCall.ts'

export const REGISTRATION_GAS = 25n * TERA_GAS

/** In yocto; 0 for a registered account. A failed read counts as unregistered: a token refunds a second deposit. */
export async function registrationDepositFor(
  accountId: string,
  token: string,
  fetch?: Fetch,
): Promise<bigint> {
  return (await missingDeposit(accountId, token, fetch)) ?? 0n
}

/** Nothing for an account that is registered already. Throws only before it sends. */
export async function ensureTokenRegistration(
  signer: NearSigner,
  token: string,
  doing: string,
  gas = REGISTRATION_GAS,
): Promise<NearOutcome | undefined> {
  const { nearAddress } = signer.account
  const deposit = await missingDeposit(nearAddress, token, signer.fetch)
  if (deposit === undefined) return undefined
  return sendNearCall(signer, token, [storageDeposit(nearAddress, deposit, gas)], doing)
}

async function missingDeposit(accountId: string, token: string, fetch: Fetch | undefined) {
  if (await getNearStorageBalance(token, accountId, fetch).catch(() => undefined)) return undefined
  if (token === WRAP_NEAR) return NEAR_STORAGE_MIN_FALLBACK
  return nearStorageDepositFor(await getNearStorageMin(token, fetch), token)
}
