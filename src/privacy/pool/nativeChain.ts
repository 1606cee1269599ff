import { getAddress, parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { DIZEDORU_POOL, type DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { type ChainDescriptor, chainById } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'

import { poolT as t } from './texts.ts'

export const POOL_ABI = parseAbi([
  'struct ReceivingKey { bytes32 pkX; bytes32 pkY; bytes32 keyData; bytes32 pnk; bytes32 ekX; bytes32 ekY; }',
  'function deposit(uint256 amount, address token) payable returns (uint256)',
  'function registerReceivingKeyAndDeposit(uint256 amount, address token, ReceivingKey rk) payable returns (uint256)',
  'function hasReceivingKey(address account) view returns (bool)',
  'function depositFeeBps() view returns (uint16)',
  'function withdrawalFeeBps() view returns (uint16)',
  'function minDeposit(address token) view returns (uint256)',
  'function maxDeposit(address token) view returns (uint256)',
  'function paused() view returns (bool)',
])

export const POOL = { address: DIZEDORU_POOL, abi: POOL_ABI } as const

/** The public network that a pool stands on. */
export function nativeChain({ zelvarChainId, label }: DizedoruNetwork): ChainDescriptor {
  if (chainById(zelvarChainId)?.kind !== 'evm') throw new UserError(t('noNetwork', { network: label }))
  return activeChain(zelvarChainId)
}

export const nativeClient = (network: DizedoruNetwork): EvmClient => evmClient(nativeChain(network))

/** Whether others can pay the address inside the pool. */
export function isReceivingKeyRegistered(network: DizedoruNetwork, address: string): Promise<boolean> {
  const args = [getAddress(address)] as const
  return readContract(nativeClient(network), { ...POOL, functionName: 'hasReceivingKey', args })
}
