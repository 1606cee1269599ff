/*
 * Signs transfers that move a persona's balance out, either with the usual persona fields or on
 * the chain that a Lens deployment describes. Both signers refuse the wallet persona first and
 * take recipient and amount from the same helper, which admits no call data. They differ in where
 * the chain, nonce and fee limits come from.
 */
import { SPONSOR_FIELDS } from '#core/social/lens/checkLensAction.ts'
import { lensDeployment } from '#core/social/lens/lensDeployment.ts'
import { WALLET_PERSONA, WITHDRAW_GAS_CAP } from '#core/social/limits.ts'
import {
  type UncheckedTransaction,
  isNonce,
  isPlainCall,
  isRecipient,
} from '#core/social/transactionFields.ts'
import type { Signer } from '#keyring/worker/context.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { signAs } from './personaAccount.ts'
import { gasAndFees, personaTxFields } from './personaTxFields.ts'

const IS_THE_WALLET = 'That is your wallet. Send from the wallet instead.'
const PLAIN_TRANSFER = 'A withdrawal is a plain transfer.'

export const signSocialWithdraw: Signer<'signSocialWithdraw'> = (context, accountId, persona, request) => {
  if (persona === WALLET_PERSONA) throw new UserError(IS_THE_WALLET)
  const fields = personaTxFields({ ...request }, WITHDRAW_GAS_CAP)
  return signAs(context, accountId, persona, { ...fields, ...transferOf({ ...request }) })
}

export const signLensWithdraw: Signer<'signLensWithdraw'> = (context, accountId, persona, unchecked) => {
  if (persona === WALLET_PERSONA) throw new UserError(IS_THE_WALLET)
  const request: UncheckedTransaction = { ...unchecked }
  // The chain named in the request selects the deployment, and the signed chain id and limits are
  // then taken from that deployment.
  const { chainId, maxGas, maxFeePerGas } = lensDeployment(request['chainId'])
  if (!isPlainCall(request, SPONSOR_FIELDS)) throw new UserError(PLAIN_TRANSFER)
  const transfer = transferOf(request)
  const { nonce } = request
  if (!isNonce(nonce)) throw new UserError('A withdrawal needs a nonce.')
  // A withdrawal gets a tenth of the deployment's gas limit, rounded down by bigint division:
  // 1,005 would give 100.
  const price = gasAndFees(request, maxGas / 10n, maxFeePerGas)
  return signAs(context, accountId, persona, { type: 'eip1559', chainId, nonce, ...transfer, ...price })
}

/**
 * Missing data counts as empty. Only the recipient, in lower case, and the value are returned, so
 * data never passes from here into the transaction.
 */
function transferOf({ to, data = '0x', value }: UncheckedTransaction): { to: Hex; value: bigint } {
  if (!isRecipient(to)) throw new UserError('A withdrawal needs a recipient.')
  if (data !== '0x') throw new UserError(PLAIN_TRANSFER)
  // The type is tested first, so a number or a string is refused, as are zero and negative
  // amounts.
  if (typeof value !== 'bigint' || value <= 0n) throw new UserError('Nothing to withdraw.')
  return { to: to.toLowerCase() as Hex, value }
}
