import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { REPUTATION_REGISTRY } from '#config/deployment/agentIdentity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { RECEIPT_FEEDBACK_TAG, reputationAbi } from '#receipts/anchor/core/feedback.ts'

export interface ReputationSummary {
  readonly total: number
  readonly approved: number
  readonly declined: number
  /** At most 1; absent while there is no feedback. */
  readonly approvalRate?: number
}

/** What all anchored receipts say together, as the registry adds them up. */
export async function readReputation(chain: ChainDescriptor, agentId: bigint): Promise<ReputationSummary> {
  const client = evmClient(chain)
  const registry = { address: REPUTATION_REGISTRY, abi: reputationAbi } as const
  const clients = await readContract(client, {
    ...registry,
    functionName: 'getClients',
    args: [agentId],
  }).catch(() => [])
  if (clients.length === 0) return { total: 0, approved: 0, declined: 0 }
  const [count, value, decimals] = await readContract(client, {
    ...registry,
    functionName: 'getSummary',
    args: [agentId, clients, RECEIPT_FEEDBACK_TAG, ''],
  })
  return summaryOf(Number(count), Number(value) / 10 ** decimals)
}

/** The registry gives an average of zeros and hundreds: how many said yes follows from it. */
export function summaryOf(total: number, average: number): ReputationSummary {
  const approved = Math.min(total, Math.max(0, Math.round((total * average) / 100)))
  return {
    total,
    approved,
    declined: total - approved,
    ...(total > 0 && { approvalRate: approved / total }),
  }
}
