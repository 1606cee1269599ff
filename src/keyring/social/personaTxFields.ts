import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { PERSONA_GAS_CAP, SOCIAL_CHAIN_ID, SOCIAL_MAX_FEE_PER_GAS } from '#core/social/limits.ts'
import {
  type PlainTransaction,
  type UncheckedTransaction,
  callDataOf,
  carriesValue,
  feesUpTo,
  isNonce,
  isPlainCall,
  isSameAddress,
  isUpTo,
} from '#core/social/transactionFields.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

export const ASKS_FIRST = 'Posting from your wallet asks first.'
export const ONLY_POSTS = 'A persona key only signs posts.'

/** What every transaction on Monad has to keep to. Value and data are left to the caller. */
export function personaTxFields(request: UncheckedTransaction, gasCap: bigint): PlainTransaction {
  const { chainId, to, nonce } = request
  if (!isPlainCall(request)) throw new UserError('A persona key only signs plain calls.')
  if (chainId !== SOCIAL_CHAIN_ID) throw new UserError('A persona key works on Monad only.')
  if (!isHex(to, 20)) throw new UserError('A persona transaction needs a destination.')
  if (!isNonce(nonce)) throw new UserError('A persona transaction needs a nonce.')
  const price = gasAndFees(request, gasCap, SOCIAL_MAX_FEE_PER_GAS)
  return { type: 'eip1559', chainId, to: to.toLowerCase() as Hex, nonce, ...price }
}

export function gasAndFees(request: UncheckedTransaction, gasCap: bigint, feeCap: bigint) {
  const { gas } = request
  if (!isUpTo(gas, gasCap)) throw new UserError('That gas limit is outside what a persona key signs.')
  const fees = feesUpTo(request, feeCap)
  if (!fees) throw new UserError('That network fee is outside what a persona key signs.')
  return { gas, ...fees }
}

/** A call of the inscription contract, without value. Which calls may be made is left to the caller. */
export function inscriptionTx(
  request: UncheckedTransaction,
  leastDataBytes: number,
): PlainTransaction & { data: Hex } {
  const fields = personaTxFields(request, PERSONA_GAS_CAP)
  if (carriesValue(request)) throw new UserError('A persona key never sends value when posting.')
  if (!isSameAddress(fields.to, INSCRIPTION_ADDRESS))
    throw new UserError('A persona key only signs transactions to ZELVAR Social contracts.')
  const data = callDataOf(request['data'], leastDataBytes)
  if (!data) throw new UserError(ONLY_POSTS)
  return { ...fields, data }
}

export function paymentOf({ value = 0n }: UncheckedTransaction): bigint {
  if (typeof value !== 'bigint' || value < 0n) throw new UserError('That payment is not a number.')
  return value
}
