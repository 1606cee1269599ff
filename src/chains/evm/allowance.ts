import { encodeFunctionData, erc20Abi, getAddress, maxUint256 } from 'viem'
import { readContract } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { evmClient } from './evmClient.ts'
import type { EvmCall } from './examineCall.ts'

export interface Approval {
  readonly token: string
  readonly spender: string
  readonly amount: bigint
}

/** "unlimited" lets the spender take whatever the account ever holds of the token. */
export interface ApprovalOptions {
  readonly unlimited?: boolean
}

/**
 * The calls after which the spender may take the amount: none when it may already. A smaller allowance is set to zero
 * first, since some tokens change no other.
 */
export async function approvalCalls(
  chain: ChainDescriptor,
  owner: string,
  { token, spender, amount }: Approval,
  { unlimited = false }: ApprovalOptions = {},
): Promise<EvmCall[]> {
  const client = evmClient(chain)
  const address = getAddress(token)
  const allowed = await readContract(client, {
    abi: erc20Abi,
    address,
    functionName: 'allowance',
    args: [getAddress(owner), getAddress(spender)],
  })
  if (allowed >= amount) return []
  const approve = approveCall(address, spender, unlimited ? maxUint256 : amount)
  return allowed === 0n ? [approve] : [approveCall(address, spender, 0n), approve]
}

export function approveCall(token: Hex, spender: string, amount: bigint): { to: Hex; data: Hex } {
  const args = [getAddress(spender), amount] as const
  return { to: token, data: encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args }) }
}
