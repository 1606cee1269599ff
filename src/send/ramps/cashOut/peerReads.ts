import type { CashOrder } from '@zkp2p/cash'
import { erc20Abi, getAddress } from 'viem'
import { getBalance, readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { PEER_CONTRACTS } from '#config/deployment/ramps.ts'

import { askPeer, peerClient } from './peerClient.ts'

const RECENT_S = 30 * 86_400
const USDC = { abi: erc20Abi, address: PEER_CONTRACTS.USDC } as const

export interface BaseFunds {
  readonly usdc: bigint
  readonly eth: bigint
}

const base = () => evmClient(activeChain('base'))

export async function readBaseFunds(owner: string): Promise<BaseFunds> {
  const address = getAddress(owner)
  const [usdc, eth] = await Promise.all([
    readContract(base(), { ...USDC, functionName: 'balanceOf', args: [address] }),
    getBalance(base(), { address }),
  ])
  return { usdc, eth }
}

export const readEscrowAllowance = (owner: string): Promise<bigint> =>
  readContract(base(), {
    ...USDC,
    functionName: 'allowance',
    args: [getAddress(owner), PEER_CONTRACTS.ESCROW_V2],
  })

/** Those in flight, and those that changed in the last 30 days. */
export async function readRecentOrders(owner: string): Promise<CashOrder[]> {
  const client = await peerClient()
  const since = Date.now() / 1000 - RECENT_S
  const orders = await askPeer(client.orders(owner, { limit: 20 }))
  return Promise.all(
    orders
      .filter(({ isInFlight, updatedAt = 0 }) => isInFlight || updatedAt > since)
      // The list comes without buyers, so an order with money on hold is read by itself.
      .map(async (order) =>
        order.pendingAmount > 0n ? askPeer(client.order(order.depositId)).catch(() => order) : order,
      ),
  )
}
