/*
 * Decides whether a transaction prepared elsewhere may be signed, and returns a new one made of
 * the checked values. The outer fields are checked first, then the calldata is unwrapped to see
 * which contract the account would call and with which function. Each failed check throws a
 * UserError that names its reason.
 */
import { getAddress } from 'viem'

import { readCall } from '#core/social/contracts/readCall.ts'
import {
  type PlainTransaction,
  callDataOf,
  carriesValue,
  feesUpTo,
  isNonce,
  isPlainCall,
  isRecipient,
  isUpTo,
} from '#core/social/transactionFields.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { LENS_ACCOUNT_ABI, type LensDeployment } from './lensDeployment.ts'

/** The fields of the chain's own transaction type, with which somebody else pays or code is deployed. */
export const SPONSOR_FIELDS = ['paymaster', 'paymasterInput', 'factoryDeps']
/**
 * Counted in bytes, while the calldata is a hex string: with its 0x it may have 2 + 2 × 200,000 =
 * 400,002 characters.
 */
const MOST_DATA_BYTES = 200_000

const refusal = (reason: string) => new UserError(`Not a Lens action this persona will sign: ${reason}`)

/** Lens prepares the transaction; it is signed only if it makes the account post, follow or unfollow. */
export function checkLensAction(request: unknown, deployment: LensDeployment): PlainTransaction {
  if (!isRecord(request)) throw refusal('not a transaction')
  if (!isPlainCall(request, [...SPONSOR_FIELDS, 'gasPerPubdata', 'customSignature']))
    throw refusal('only a plain call')
  const { chainId, to, nonce, gas } = request
  if (chainId !== deployment.chainId) throw refusal('wrong chain')
  if (!isRecipient(to)) throw refusal('no account')
  if (carriesValue(request)) throw refusal('it sends value')
  if (!isNonce(nonce)) throw refusal('nonce')
  if (!isUpTo(gas, deployment.maxGas)) throw refusal('gas limit out of range')
  const fees = feesUpTo(request, deployment.maxFeePerGas)
  if (!fees) throw refusal('fee out of range')
  const data = callDataOf(request['data'])
  if (!data || data.length > 2 + 2 * MOST_DATA_BYTES) throw refusal('calldata')
  checkAccountCall(data, deployment)
  // Built field by field rather than spread from `request`, so that no unchecked field gets into
  // what is signed.
  return { type: 'eip1559', chainId, to: getAddress(to), data, value: 0n, nonce, gas, ...fees }
}

function checkAccountCall(data: Hex, { targets }: LensDeployment): void {
  const call = readCall(LENS_ACCOUNT_ABI, data)
  if (call === 'unreadable') throw refusal('not an account call')
  if (call === 'inexact') throw refusal('calldata is not in its plain form')
  const [target, value, inner] = call.args
  // This is the value that the account itself would pass on, apart from the transaction's own
  // value, which was checked before.
  if (value !== 0n) throw refusal('the account would send value')
  // The map's keys are in lower case, so an address with checksum capitals would not be found as
  // it is.
  const selectors = targets.get(target.toLowerCase())
  if (!selectors) throw refusal('the account would call something that is not Lens')
  // The selectors belong to one target: a follow sent to the feed is refused, though the graph
  // accepts it.
  if (!selectors.some((selector) => inner.startsWith(selector)))
    throw refusal('the account would do something other than post or follow')
}
