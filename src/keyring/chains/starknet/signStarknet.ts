/*
 * Derives a Starknet account's address and signs its requests, if need be together with the
 * deployment of the account's contract. Every key comes from borrowStarknetKey, which wipes it
 * once the work returns or throws. A request passes assertSignable before anything is hashed, and
 * the calldata that is hashed is also what goes back to the caller. The nonce of the invocation
 * and that of the deployment hang together, so both are signed from one request.
 */
import { sign } from '@scure/starknet'

import {
  STARKNET_ACCOUNT_CLASS_HASH,
  starknetAddress,
  starknetConstructorCalldata,
} from '#core/chains/starknet/starknetAddress.ts'
import { feltToHex, normalizeStarknetAddr } from '#core/chains/starknet/starknetAddressText.ts'
import { maxFeeOfBounds } from '#core/chains/starknet/starknetFees.ts'
import { STARKNET_CHAIN_ID } from '#core/chains/starknet/starknetRpcBodies.ts'
import {
  type StarknetResourceBounds,
  encodeStarknetCalls,
  starknetDeployHash,
  toFelt,
  starknetInvokeHash,
} from '#core/chains/starknet/starknetTransaction.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { SignedStarknetRequest, StarknetRequest } from '#keyring/core/signRequests.ts'
import { type StarknetKey, starknetKey } from '#keyring/core/starknetKeys.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

import { assertAllowedStarknetCall } from './assertAllowedStarknetCall.ts'

const MOST_CALLS = 8
/** 50 STRK, in fri. */
const MOST_FEE = 50n * 10n ** 18n

export const starknetAccountInfo: Signer<'starknetAccountInfo'> = (context, accountId) =>
  borrowStarknetKey(context, accountId, ({ publicKey }) => ({
    address: starknetAddress(publicKey),
    publicKey: feltToHex(publicKey),
  }))

export const signStarknet: Signer<'signStarknet'> = (context, accountId, request) =>
  borrowStarknetKey(context, accountId, (key) => signStarknetRequest(request, key))

/**
 * The work has to finish with the private key before it returns, as the wipe does not wait for a
 * promise.
 */
function borrowStarknetKey<Result>(
  context: SignerContext,
  accountId: string,
  work: (key: StarknetKey) => Result,
): Promise<Result> {
  return borrowSeed(context, accountId, "Imported-key accounts can't hold Starknet", (seed, derivation) => {
    const key = starknetKey(seed, derivation)
    try {
      return work(key)
    } finally {
      wipe(key.privateKey)
    }
  })
}

function signStarknetRequest(request: StarknetRequest, key: StarknetKey): SignedStarknetRequest {
  const own = starknetAddress(key.publicKey)
  // This must stay ahead of both signatures: the deployment below is signed before the invocation,
  // and neither may exist for a refused request.
  assertSignable(request, own)
  const { calls, chainId, resourceBounds, deploy } = request
  const nonce = toFelt(request.nonce)
  // Without a deployment this stays undefined, and the spread below then adds no deploy field to
  // the result.
  const deployment = deploy && signDeployment(deploy.resourceBounds, nonce, own, key)
  const calldata = encodeStarknetCalls(calls)
  const hash = starknetInvokeHash({ address: own, chainId, nonce, resourceBounds }, calldata)
  return {
    invoke: { hash: feltToHex(hash), signature: signHash(hash, key), calldata: calldata.map(feltToHex) },
    ...(deployment && { deploy: deployment }),
  }
}

/**
 * The sender is compared in normalized form, so another spelling of the same address still passes.
 */
function assertSignable({ senderAddress, chainId, calls, ...bounds }: StarknetRequest, own: string): void {
  if (normalizeStarknetAddr(senderAddress) !== own)
    throw new UserError('Refusing to sign: the sender is not this account')
  if (chainId.toLowerCase() !== STARKNET_CHAIN_ID)
    throw new UserError('Refusing to sign: unknown Starknet chain')
  if (calls.length < 1 || calls.length > MOST_CALLS) throw new UserError('Refusing to sign: bad call count')
  for (const call of calls) assertAllowedStarknetCall(call, own)
  const { resourceBounds, deploy } = bounds
  // Both transactions share one cap. Fees of 30 and 20 STRK pass, since the sum may equal 50, but
  // one fri more is refused.
  if (maxFeeOfBounds(resourceBounds) + (deploy ? maxFeeOfBounds(deploy.resourceBounds) : 0n) > MOST_FEE)
    throw new UserError('Refusing to sign: the network fee cap is unreasonably high')
}

/** The account's contract comes to be with its first transaction. */
function signDeployment(
  resourceBounds: StarknetResourceBounds,
  nextNonce: bigint,
  own: string,
  key: StarknetKey,
): NonNullable<SignedStarknetRequest['deploy']> {
  // The deployment itself is signed with nonce 0, so the invocation that follows it can only use
  // 1.
  if (nextNonce !== 1n)
    throw new UserError('Refusing to sign: a first transaction after activation uses nonce 1')
  // The public key is both the salt and the source of the constructor's calldata, so the
  // contract's address follows from the key.
  const salt = key.publicKey
  const constructorCalldata = starknetConstructorCalldata(key.publicKey)
  const hash = starknetDeployHash(
    { address: own, chainId: STARKNET_CHAIN_ID, nonce: 0n, resourceBounds },
    { classHash: STARKNET_ACCOUNT_CLASS_HASH, salt, constructorCalldata },
  )
  return {
    hash: feltToHex(hash),
    signature: signHash(hash, key),
    classHash: STARKNET_ACCOUNT_CLASS_HASH,
    salt: feltToHex(salt),
    constructorCalldata: constructorCalldata.map(feltToHex),
    contractAddress: own,
  }
}

function signHash(hash: bigint, { privateKey }: StarknetKey): readonly [r: string, s: string] {
  // The text of a number loses its leading zeros, so a hash of 0xabc is filled up with 61 zeros to
  // the full 64 digits.
  const { r, s } = sign(hash.toString(16).padStart(64, '0'), privateKey)
  return [feltToHex(r), feltToHex(s)]
}
