import { erc20Abi, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Reach } from '#guard/core/reach.ts'
import { type Draw, allowanceId } from '#guard/permissions/core/siteGrant.ts'

import { tokenAssetFacts } from './assetFacts.ts'
import { NATIVE } from './core/readSimulatedCall.ts'
import { type Valuation, usdOf } from './valuation.ts'

/** What a call takes through an allowance, and nothing where that can't be told: then it counts in full. */
export async function drawOf(
  chain: ChainDescriptor,
  { grantKey, owner }: { readonly grantKey: string; readonly owner: string },
  { takes = new Map(), spender }: Reach,
  { outUsd, lines }: Valuation,
): Promise<Draw | undefined> {
  const [taken, ...others] = [...takes].filter(([asset, amount]) => asset !== NATIVE && amount > 0n)
  if (!taken || others.length > 0 || !spender || !outUsd) return undefined
  const [token, amount] = taken
  const allowance = readContract(evmClient(chain), {
    abi: erc20Abi,
    address: getAddress(token),
    functionName: 'allowance',
    args: [getAddress(owner), getAddress(spender)],
  })
  const [left, facts] = await Promise.all([allowance.catch(() => 0n), tokenAssetFacts(chain, token)])
  const besides = lines.filter((line) => line.out && line.moved?.facts.address.toLowerCase() !== token)
  const most = outUsd - besides.reduce((total, line) => total + (line.usd ?? 0), 0)
  const usd = Math.max(0, Math.min(usdOf(facts, amount) ?? 0, most))
  const id = allowanceId({ grantKey, network: chain.id, owner, keeper: token, token, spender })
  return { id, amount, usd, left }
}
