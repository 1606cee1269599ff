import { type Address, erc20Abi, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { agreedDecimals } from '#chains/agreedDecimals.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { shortAddress } from '#lib/format/address.ts'

import { unlessRefused } from './liquidity/unlessRefused.ts'

const reads = new Map<string, Promise<number>>()

/** As two nodes give them, asked once for the life of the page. A token that names none counts 18. */
export function tokenDecimals(chain: ChainDescriptor, address: Address): Promise<number> {
  const key = `${chain.id}:${getAddress(address)}`
  const known = reads.get(key)
  if (known) return known
  const token = { abi: erc20Abi, address, functionName: 'decimals' } as const
  const read = agreedDecimals(chain, shortAddress(address), (one) =>
    unlessRefused(readContract(evmClient(one), token), 18),
  )
  reads.set(key, read)
  read.catch(() => reads.delete(key))
  return read
}
