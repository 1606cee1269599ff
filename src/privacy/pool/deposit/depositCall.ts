import { encodeFunctionData, getAddress } from 'viem'
import { estimateGas } from 'viem/actions'

import type { EvmCall } from '#chains/evm/examineCall.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { DIZEDORU_POOL, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { type NetworkFee, networkFeeOf } from '#core/chains/networkFee.ts'
import { POOL, nativeClient } from '#privacy/pool/nativeChain.ts'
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
  const data = registered
    ? encodeFunctionData({ ...POOL, functionName: 'deposit', args: [send, at] })
    : encodeFunctionData({
        ...POOL,
        functionName: 'registerReceivingKeyAndDeposit',
        args: [send, at, await fetchReceivingKey(network, getAddress(owner))],
      })
  return { to: DIZEDORU_POOL, value: token.isNative ? send + gasEscrow : gasEscrow, data }
}

/** With its approval, without which no node estimates a token's deposit. */
const TOKEN_GAS = { about: 400_000n, most: 2_000_000n }

/** What the network takes for it. Nothing where no node says it. Never throws. */
export async function quoteNetworkFee(
  network: DizedoruNetwork,
  owner: string,
  token: DizedoruToken,
  deposit: QuotedDeposit,
): Promise<NetworkFee | undefined> {
  try {
    const client = nativeClient(network)
    const call = await depositCall(network, owner, token, deposit)
    const [gas, fees] = await Promise.all([
      estimateGas(client, { account: getAddress(owner), ...call, prepare: false }).catch(() => undefined),
      networkFees(client),
    ])
    const price = feeCap(fees)
    const { about, most } = gas === undefined ? TOKEN_GAS : { about: gas, most: gas * 2n }
    return networkFeeOf(network.zelvarChainId, about * price, most * price)
  } catch {
    return undefined
  }
}
