// Signs for the post-quantum accounts on EVM networks. Whatever the page asks for, only an operation of the account
// itself gets a signature: calls from the everyday key, and from the root key nothing but the step to the next everyday
// key of the same phrase.

import { type PackedUserOp, userOpHashV07 } from '#core/chains/evm/userOperation.ts'
import {
  PQ_ROLE_HOT,
  PQ_ROLE_ROOT,
  type PqAccountCall,
  pqAccountAddress,
  pqAccountInitCode,
  pqOperationDigest,
  pqSignatureEnvelope,
  readPqAccountCall,
} from '#core/pq/pqAccount.ts'
import {
  PQ_MAX_PRE_VERIFICATION_GAS,
  PQ_MAX_VERIFICATION_GAS,
  type PqNetworkConfig,
  pqNetworkConfig,
} from '#core/pq/pqNetworks.ts'
import type { PqPublicKey } from '#core/pq/pqPublicKey.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { assertExpiry, assertKeyIndex } from './assertPqRequest.ts'
import { assertPqBudget, pqPublic, pqSign } from './pqKeys.ts'

export const pqAccountInfo: Signer<'pqAccountInfo'> = async (context, accountId, keyIndex, network) => {
  assertKeyIndex(keyIndex)
  const { rootRole, hotRole } = pqNetworkConfig(network)
  const root = await pqPublic(context, accountId, rootRole, 0)
  const hot0 = await pqPublic(context, accountId, hotRole, 0)
  const hot = await pqPublic(context, accountId, hotRole, keyIndex)
  const nextHot = await pqPublic(context, accountId, hotRole, keyIndex + 1)
  return { address: pqAccountAddress(root, hot0), root, hot0, hot, nextHot }
}

export const signPqUserOp: Signer<'signPqUserOp'> = async (
  context,
  accountId,
  operation,
  role,
  keyIndex,
  validUntil,
  network,
) => {
  const config = pqNetworkConfig(network)
  assertKeyIndex(keyIndex)
  assertExpiry(validUntil)
  await assertOwnOperation(context, accountId, operation, config)
  assertWithinCeilings(operation, config)
  assertPqBudget(context)
  const call = readPqAccountCall(operation.callData)
  if (role === PQ_ROLE_HOT) assertCalls(call)
  else if (role === PQ_ROLE_ROOT)
    assertRotation(call, keyIndex + 1, await pqPublic(context, accountId, config.hotRole, keyIndex + 1))
  else throw new UserError('Refusing to sign: unknown key role')
  const digest = pqOperationDigest({
    sender: operation.sender,
    role,
    validUntil,
    userOpHash: userOpHashV07(operation, config.chainId),
    chainId: config.chainId,
  })
  const key = role === PQ_ROLE_HOT ? ([config.hotRole, keyIndex] as const) : ([config.rootRole, 0] as const)
  return pqSignatureEnvelope(role, validUntil, await pqSign(context, accountId, ...key, digest))
}

async function assertOwnOperation(
  context: SignerContext,
  accountId: string,
  { sender, initCode, paymasterAndData }: PackedUserOp,
  { rootRole, hotRole }: PqNetworkConfig,
): Promise<void> {
  const root = await pqPublic(context, accountId, rootRole, 0)
  const firstHot = await pqPublic(context, accountId, hotRole, 0)
  if (sender.toLowerCase() !== pqAccountAddress(root, firstHot).toLowerCase())
    throw new UserError('Refusing to sign: this operation is for another account')
  if (paymasterAndData !== '0x') throw new UserError('Refusing to sign: no paymaster on this account')
  if (initCode !== '0x' && initCode.toLowerCase() !== pqAccountInitCode(root, firstHot))
    throw new UserError('Refusing to sign: this operation deploys something else')
}

/** The account pays for whatever gas it signs for, to anyone who submits the operation. */
function assertWithinCeilings(
  { accountGasLimits, gasFees, preVerificationGas }: PackedUserOp,
  { maxCallGas, maxFeePerGas, maxPriorityFeePerGas }: PqNetworkConfig,
): void {
  if (!isHex(accountGasLimits, 32) || !isHex(gasFees, 32))
    throw new UserError('Refusing to sign: bad gas fields')
  const [verificationGas, callGas] = halvesOf(accountGasLimits)
  const [priorityFee, fee] = halvesOf(gasFees)
  if (
    verificationGas > PQ_MAX_VERIFICATION_GAS ||
    callGas > maxCallGas ||
    BigInt(preVerificationGas) > PQ_MAX_PRE_VERIFICATION_GAS ||
    fee > maxFeePerGas ||
    priorityFee > fee ||
    priorityFee > maxPriorityFeePerGas
  )
    throw new UserError("Refusing to sign: gas or fees above this account's ceiling")
}

const halvesOf = (word: Hex) => [BigInt(word) >> 128n, BigInt.asUintN(128, BigInt(word))] as const

function assertCalls(call: PqAccountCall): void {
  if (call.is !== 'execute') throw new UserError('Refusing to sign: the everyday key only runs calls')
}

/** A rotation to anybody else's key would give the account away. */
function assertRotation(call: PqAccountCall, nextIndex: number, next: PqPublicKey): void {
  if (call.is !== 'rotate')
    throw new UserError('Refusing to sign: the root key only rotates the everyday key')
  if (call.index !== BigInt(nextIndex))
    throw new UserError('Refusing to sign: rotation must go to the next key')
  if (call.key.pkSeed !== next.pkSeed || call.key.pkRoot !== next.pkRoot)
    throw new UserError('Refusing to sign: rotation to a key this wallet does not own')
}
