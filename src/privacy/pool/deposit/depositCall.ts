/*
 * Builds the contract call for a quoted deposit, and estimates the network fee of that call
 * together with the approval it may need. The estimate goes through depositCall itself, so it
 * prices the same call that is built for sending.
 */
import { encodeFunctionData, getAddress } from 'viem'

import { approveCall } from '#chains/evm/allowance.ts'
import type { EvmCall } from '#chains/evm/examineCall.ts'
import { quoteCallsFee } from '#chains/evm/quoteCallsFee.ts'
import { DIZEDORU_POOL, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import { nativeChain, POOL } from '#privacy/pool/nativeChain.ts'
import { type DizedoruToken, poolAddress } from '#privacy/pool/service/poolReads.ts'

import type { DepositQuote } from './quoteDeposit.ts'
import { fetchReceivingKey } from './receivingKey.ts'

type QuotedDeposit = Pick<DepositQuote, 'plan' | 'gasEscrow' | 'registered'>

export async function depositCall(
  network: DizedoruNetwork,
  owner: string,
  token: DizedoruToken,
  { plan: { send }, gasEscrow, registered }: QuotedDeposit,
): Promise<EvmCall> {
  const at = poolAddress(token)
  // An owner already registered deposits directly. Otherwise the receiving key is fetched and
  // registered in the same call, so this path can fail on the request.
  const data = registered
    ? encodeFunctionData({ ...POOL, functionName: 'deposit', args: [send, at] })
    : encodeFunctionData({
        ...POOL,
        functionName: 'registerReceivingKeyAndDeposit',
        args: [send, at, await fetchReceivingKey(network, getAddress(owner))],
      })
  // The escrow is paid in the native coin in both cases. With 1_000 sent and an escrow of 50, a
  // native deposit carries 1_050 and a token deposit 50.
  return { to: DIZEDORU_POOL, value: token.isNative ? send + gasEscrow : gasEscrow, data }
}

/** What the network takes for it and its approval. Nothing where no node says it. Never throws. */
export async function quoteNetworkFee(
  network: DizedoruNetwork,
  owner: string,
  token: DizedoruToken,
  deposit: QuotedDeposit,
): Promise<NetworkFee | undefined> {
  // If the call can't be built there is nothing to price, and the result is undefined.
  const call = await depositCall(network, owner, token, deposit).catch(() => undefined)
  // The native coin travels as value and needs no approval. For a token it covers exactly the
  // amount sent and goes ahead of the deposit, which draws on it.
  const approval = !token.isNative && approveCall(poolAddress(token), DIZEDORU_POOL, deposit.plan.send)
  return (
    call && quoteCallsFee(nativeChain(network), getAddress(owner), [...(approval ? [approval] : []), call])
  )
}
