import { type NearKeyChoice, type NearPayer, nearAddressOf, nearWalletKeys } from '#chains/near/nearKeys.ts'
import { nearViewCall } from '#chains/near/nearViewCall.ts'
import { type NearOutcome, sendNearActions } from '#chains/near/sendNearActions.ts'
import { near } from '#config/deployment/near.ts'
import { functionCall } from '#core/chains/near/nearActions.ts'
import { TERA_GAS } from '#core/chains/near/nearCosts.ts'
import type { OnProgress } from '#lib/outcome.ts'

export const INTENTS_KEY_CALL_GAS = 30n * TERA_GAS

/** Whether messages signed with the classic key still move the account's money at NEAR Intents. Null is not known. */
export async function classicKeyOnIntents(payer: NearPayer): Promise<boolean | null> {
  const { classicStr } = await nearWalletKeys(payer)
  const args = { account_id: nearAddressOf(payer.account), public_key: classicStr }
  return nearViewCall(near.intentsContract, 'has_public_key', args, payer.fetch).then(
    (answer) => answer === true,
    () => null,
  )
}

/** Adds or removes the classic key there, signed with `key`. */
export async function setIntentsClassicKey(
  payer: NearPayer,
  add: boolean,
  key: NearKeyChoice,
  onProgress?: OnProgress,
): Promise<NearOutcome> {
  const { classicStr } = await nearWalletKeys(payer)
  const method = add ? 'add_public_key' : 'remove_public_key'
  // The one yocto proves that a full-access key signed.
  const call = functionCall(method, { public_key: classicStr }, INTENTS_KEY_CALL_GAS, 1n)
  return sendNearActions({ ...payer, receiverId: near.intentsContract, actions: [call], key, onProgress })
}
