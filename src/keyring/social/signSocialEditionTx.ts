/*
 * Signs calls to the editions contract with a persona's key. The request first yields its checked
 * fields under the edition gas cap, then its call data is decoded and matched against a short list
 * of functions. The decoded name decides whether the payment may be above zero, and only then does
 * the key sign. A failed check throws, so nothing is signed for that request.
 */
import { EDITIONS_ADDRESS } from '#config/deployment/social.ts'
import { EDITIONS_ABI } from '#core/social/contracts/editionsAbi.ts'
import { readCall } from '#core/social/contracts/readCall.ts'
import { EDITION_GAS_CAP } from '#core/social/limits.ts'
import { callDataOf, isSameAddress } from '#core/social/transactionFields.ts'
import type { Signer } from '#keyring/worker/context.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { signAs } from './personaAccount.ts'
import { paymentOf, personaTxFields } from './personaTxFields.ts'

const ONLY_EDITIONS = 'A persona key only signs ZELVAR edition calls here.'
const CALLS = ['open', 'close', 'withdraw', 'mint', 'safeTransferFrom']

export const signSocialEditionTx: Signer<'signSocialEditionTx'> = (context, accountId, persona, request) => {
  const fields = personaTxFields({ ...request }, EDITION_GAS_CAP)
  const { name, data } = inspectEditionCall(fields.to, request.data)
  const value = paymentOf({ ...request })
  // A mint may carry value, and a zero value passes for every listed call. For example, 1 wei with
  // "withdraw" is refused.
  if (value > 0n && name !== 'mint') throw new UserError('Only collecting an edition carries MON.')
  return signAs(context, accountId, persona, { ...fields, data, value })
}

function inspectEditionCall(to: Hex, unchecked: unknown): { name: string; data: Hex } {
  const data = callDataOf(unchecked)
  if (!data || !isSameAddress(to, EDITIONS_ADDRESS)) throw new UserError(ONLY_EDITIONS)
  const call = readCall(EDITIONS_ABI, data)
  // A string from readCall means there is no decoded call to trust, so it has to be ruled out
  // before functionName is read.
  if (typeof call === 'string' || !CALLS.includes(call.functionName)) throw new UserError(ONLY_EDITIONS)
  // A transfer's data would be an instruction to the receiving contract.
  if (call.functionName === 'safeTransferFrom' && call.args[4] !== '0x') throw new UserError(ONLY_EDITIONS)
  return { name: call.functionName, data }
}
