import { erc20Abi, getAddress } from 'viem'
import { getBalance, readContract } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'

import { evmClient } from './evmClient.ts'

/** In base units. `token` is "native" for the network's own coin. Throws when it can't be read: that is not zero. */
export async function readTokenBalance(
  chain: ChainDescriptor,
  owner: string,
  token: string,
): Promise<bigint> {
  const client = evmClient(chain)
  const address = getAddress(owner)
  return token === 'native'
    ? getBalance(client, { address })
    : readContract(client, {
        abi: erc20Abi,
        address: getAddress(token),
        functionName: 'balanceOf',
        args: [address],
      })
}

const MOST_DECIMALS = 36

/** Nothing when the token doesn't say, or says something that no token can mean. */
export async function readEvmDecimals(chain: ChainDescriptor, token: string): Promise<number | undefined> {
  try {
    const decimals = await readContract(evmClient(chain), {
      abi: erc20Abi,
      address: getAddress(token),
      functionName: 'decimals',
    })
    return Number.isInteger(decimals) && decimals >= 0 && decimals <= MOST_DECIMALS ? decimals : undefined
  } catch {
    return undefined
  }
}
