import {
  STARKNET_ACCOUNT_CLASS_HASH,
  starknetConstructorCalldata,
} from '#core/chains/starknet/starknetAddress.ts'
import { feltToHex } from '#core/chains/starknet/starknetAddressText.ts'
import { boundsFromEstimate, maxFeeOfBounds } from '#core/chains/starknet/starknetFees.ts'
import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'
import {
  type StarknetCall,
  encodeStarknetCalls,
  type StarknetResourceBounds,
} from '#core/chains/starknet/starknetTransaction.ts'
import type { StarknetAccountInfo } from '#keyring/core/signRequests.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import { estimateStarknetFees } from './estimateStarknetFees.ts'
import { getStarknetNonce, getStarknetTokenBalance, isStarknetDeployed } from './starknetReads.ts'
import { StarknetRpcError } from './starknetRpc.ts'
import { starknetT as t } from './texts.ts'

export interface StarknetPayer {
  readonly account: Pick<WalletAccount, 'id' | 'kind'>
  readonly keyring: Pick<KeyringCalls, 'starknetAccountInfo' | 'signStarknet'>
  readonly fetch?: Fetch | undefined
}

export interface StarknetCallPlan {
  readonly payer: StarknetPayer
  readonly address: string
  readonly calls: readonly StarknetCall[]
  /** The account's contract is deployed first, in a transaction of its own. */
  readonly activates: boolean
  readonly bounds: StarknetResourceBounds
  readonly deployBounds: StarknetResourceBounds | null
  /** Both include the deployment. */
  readonly maxFeeFri: bigint
  readonly estFeeFri: bigint
  /** The STRK that the calls themselves move out, in fri. */
  readonly strkOut: bigint
}

/** The deployment takes nonce 0. */
export const NONCE_AFTER_ACTIVATION = 1n

const { STRK } = STARKNET_TOKENS

export async function starknetAccountOf({ account, keyring }: StarknetPayer): Promise<StarknetAccountInfo> {
  if (account.kind !== 'hd') throw new UserError(t('err.imported'))
  return keyring.starknetAccountInfo(account.id)
}

/** Dry-runs the calls and fixes the most that they may cost. Signs nothing. */
export async function prepareStarknetCalls(
  payer: StarknetPayer,
  calls: readonly StarknetCall[],
  strkOut = 0n,
): Promise<StarknetCallPlan> {
  const { fetch } = payer
  const { address, publicKey } = await starknetAccountOf(payer)
  const [deployed, nonce, strkHeld] = await Promise.all([
    isStarknetDeployed(address, fetch),
    getStarknetNonce(address, fetch),
    getStarknetTokenBalance(STRK.address, address, fetch),
  ])
  const calldata = encodeStarknetCalls(calls).map(feltToHex)
  const invoke = { senderAddress: address, calldata, nonce: deployed ? nonce : NONCE_AFTER_ACTIVATION }
  const fees = await estimateStarknetFees(invoke, deployed ? null : deploymentOf(publicKey), fetch).catch(
    explainEstimate,
  )
  const bounds = boundsFromEstimate(fees.invoke)
  const deployBounds = fees.deploy && boundsFromEstimate(fees.deploy)
  const maxFeeFri = maxFeeOfBounds(bounds) + (deployBounds ? maxFeeOfBounds(deployBounds) : 0n)
  if (strkHeld < strkOut + maxFeeFri)
    throw lacksStrk(deployed ? 'err.needStrk' : 'err.needStrkActivate', maxFeeFri)
  const estFeeFri = fees.invoke.overallFee + (fees.deploy?.overallFee ?? 0n)
  return { payer, address, calls, activates: !deployed, bounds, deployBounds, maxFeeFri, estFeeFri, strkOut }
}

export function lacksStrk(key: 'err.needStrk' | 'err.needStrkActivate', feeFri: bigint): UserError {
  return new UserError(t(key, { fee: formatAmount(displayNumber(feeFri, STRK.decimals), 5) }))
}

function deploymentOf(publicKey: string) {
  const constructorCalldata = starknetConstructorCalldata(BigInt(publicKey)).map(feltToHex)
  return { classHash: STARKNET_ACCOUNT_CLASS_HASH, salt: publicKey, constructorCalldata }
}

function explainEstimate(error: unknown): never {
  if (!(error instanceof StarknetRpcError)) throw error
  // Only the chain's own errors, which have positive codes: a gateway's "rate limit exceeded" is no lack of money.
  if ((error.code ?? 0) > 0 && /balance|exceed|insufficient|u256_sub Overflow/i.test(error.message))
    throw new UserError(t('err.notEnoughForTx'), { cause: error })
  throw new ServiceRefusal('Starknet', error.message.slice(0, 160), { cause: error })
}
