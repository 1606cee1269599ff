import { encodeFunctionData, erc20Abi, getAddress } from 'viem'

import { TOKENS } from '#world/evm/tokens.ts'
import type { World } from '#world/world.ts'

export const PERMIT2 = '0x000000000022D473030F116dDEE9F6B43aC78BA3'
export const LIFI = '0x1231DEB6f5749EF6cE6943a275A1D3E7486F4EaE'
export const LIFI_ON_MONAD = '0x026F252016A7C47CDEf1F05a3Fc9E20C92a49C37'

interface Allowance {
  network: string
  owner: string
  spender: `0x${string}`
}

const usdcOn = (network: string) => TOKENS[network]?.find(({ symbol }) => symbol === 'USDC')?.address

/** The owner pays the fee. */
export async function allowEarlier(world: World, { network, owner, spender }: Allowance, amount: bigint) {
  const engine = await world.evm(network)
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [spender, amount] })
  await engine.ask('anvil_impersonateAccount', [owner])
  await engine.ask('eth_sendTransaction', [{ from: owner, to: usdcOn(network), data }])
  await world.mine(network)
}

export async function allowanceOf(world: World, { network, owner, spender }: Allowance): Promise<bigint> {
  const data = encodeFunctionData({
    abi: erc20Abi,
    functionName: 'allowance',
    args: [getAddress(owner), spender],
  })
  return BigInt(
    await (await world.evm(network)).ask<string>('eth_call', [{ to: usdcOn(network), data }, 'latest']),
  )
}
