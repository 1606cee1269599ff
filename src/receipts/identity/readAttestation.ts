/*
 * Reads the latest attestation about an agent from a contract and turns it into plain numbers and
 * one verdict on the manual. Null means that there is nothing to show, while a failed call rejects
 * and is left to the caller. `freshness` then sorts the report's time into three ages.
 */
import { parseAbi, zeroHash } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { ATTESTATION_CONTRACT } from '#config/deployment/agentIdentity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/**
 * The struct's fields are decoded by position, so their order and types must be those of the
 * contract; their names become the properties used below.
 */
const abi = parseAbi([
  'struct Report { uint256 agentId; uint64 feedbackCount; int128 summaryValue; uint8 summaryDecimals; bytes32 manualHashOnChain; bytes32 manualHashPublished; bool manualMatches; uint64 attestedAt; bytes32 workflowId; }',
  'function latest(uint256 agentId) view returns (Report)',
  'function reportCount(uint256 agentId) view returns (uint64)',
])

const HOUR_MS = 3_600_000

export interface AttestationReport {
  readonly feedbackCount: number
  /**
   * Undefined without feedback, since an average of nothing would look like a real 0.
   */
  readonly summary: number | undefined
  readonly manual: 'match' | 'differs' | 'notPinned'
  readonly manualHashOnChain: Hex
  readonly manualHashPublished: Hex
  readonly attestedAtMs: number
  readonly workflowId: Hex
  readonly reports: number
}

/** Somebody outside compares the published manual with the pinned one. Nothing without a report. */
export async function readAttestation(
  chain: ChainDescriptor,
  agentId: bigint,
): Promise<AttestationReport | null> {
  // Without a contract in the configuration no call is made.
  if (!ATTESTATION_CONTRACT) return null
  const contract = { address: ATTESTATION_CONTRACT, abi, args: [agentId] } as const
  const client = evmClient(chain)
  const [latest, reports] = await Promise.all([
    readContract(client, { ...contract, functionName: 'latest' }),
    readContract(client, { ...contract, functionName: 'reportCount' }),
  ])
  // A time of zero is what an unset struct holds, so it counts as no report.
  if (latest.attestedAt === 0n) return null
  const { manualHashOnChain, manualHashPublished, workflowId } = latest
  const feedbackCount = Number(latest.feedbackCount)
  // A `summaryValue` of 6667 with 2 decimals gives 66.67. Seconds become milliseconds here, as
  // `freshness` expects.
  return {
    feedbackCount,
    summary: feedbackCount === 0 ? undefined : Number(latest.summaryValue) / 10 ** latest.summaryDecimals,
    // Two empty hashes are equal, and say nothing.
    manual: manualHashOnChain === zeroHash ? 'notPinned' : latest.manualMatches ? 'match' : 'differs',
    manualHashOnChain,
    manualHashPublished,
    attestedAtMs: Number(latest.attestedAt) * 1000,
    workflowId,
    reports: Number(reports),
  }
}

/**
 * Both limits are inclusive: exactly 7 hours is still fresh and exactly 24 still aging.
 */
export function freshness(attestedAtMs: number, nowMs: number): 'fresh' | 'aging' | 'stale' {
  const age = nowMs - attestedAtMs
  if (age <= 7 * HOUR_MS) return 'fresh'
  return age <= 24 * HOUR_MS ? 'aging' : 'stale'
}
