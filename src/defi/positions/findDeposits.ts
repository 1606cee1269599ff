import type { Address } from 'viem'
import { getTransactionCount } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { getNearBalance } from '#chains/near/nearAccountReads.ts'
import { EARN_CHAINS } from '#defi/earn/core/earnRecords.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'
import { type EscrowOrder, readEscrowOrders, tellCashOuts } from '#send/ramps/cashOut/escrowOrders.ts'

import type { Venue } from './countPositions.ts'

/** "unknown": what could be read has nothing, and something couldn't. */
export type Deposits = 'some' | 'none' | 'unknown'

/** Whether an account has money at a venue, from whichever device it came there. */
export async function findDeposits(owner: Address): Promise<Deposits> {
  const used = await usedNetworks(owner)
  if (used.length === 0) return 'none'
  const { VENUES } = await import('./countPositions.ts')
  return askInTurn(VENUES, used, owner)
}

export async function findSolanaDeposits(owner: string): Promise<Deposits> {
  const { hasSolanaDeposits } = await import('#defi/solanaYield/hasSolanaDeposits.ts')
  return hasSolanaDeposits(owner).then(
    (has) => (has ? 'some' : 'none'),
    () => 'unknown',
  )
}

export async function findNearStakes(accountId: string): Promise<Deposits> {
  const { exists, available } = await getNearBalance(accountId)
  if (!exists) return available ? 'none' : 'unknown'
  const { readMyStakes } = await import('#near/stake/validatorStaking.ts')
  const { positions, isComplete } = await readMyStakes(accountId)
  if (positions.length > 0) return 'some'
  return isComplete ? 'none' : 'unknown'
}

/** Dollars that somebody still has to buy, and what became of others. Rejects when Peer doesn't answer. */
export async function findCashOuts(owner: Address): Promise<readonly EscrowOrder[]> {
  if (!(await isUsed('base', owner))) return []
  const orders = await readEscrowOrders(owner, serviceFetch.route)
  await tellCashOuts(orders)
  return orders
}

/** One after the other, until one has something. */
export async function askInTurn(
  venues: readonly Venue[],
  used: readonly string[],
  owner: Address,
): Promise<Deposits> {
  let isWhole = true
  for (const { networks, count } of venues) {
    if (!networks.some((network) => used.includes(network))) continue
    const found = await count(owner).catch(() => undefined)
    if (found && found.count > 0) return 'some'
    isWhole &&= found?.isWhole === true
  }
  return isWhole ? 'none' : 'unknown'
}

async function usedNetworks(owner: Address): Promise<readonly string[]> {
  const networks = [...EARN_CHAINS.values()]
  const used = await Promise.all(networks.map((network) => isUsed(network, owner)))
  return networks.filter((_, at) => used[at])
}

/** Who has never signed anything on a network has deposited nothing from there, and no venue needs to hear of them. */
const isUsed = (network: string, owner: Address): Promise<boolean> =>
  getTransactionCount(evmClient(activeChain(network)), { address: owner }).then(
    (count) => count > 0,
    () => true,
  )
