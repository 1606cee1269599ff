// An anchor is one feedback for the wallet's agent in the ERC-8004 reputation registry.

import { type Log, decodeEventLog, encodeFunctionData, isAddressEqual, parseAbi } from 'viem'

import { REPUTATION_REGISTRY, WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { AgentReceipt, ReceiptStatus } from '#receipts/core/receipt.ts'

import { receiptCommitment } from './receiptCommitment.ts'

export const reputationAbi = parseAbi([
  'function giveFeedback(uint256 agentId, int128 value, uint8 valueDecimals, string tag1, string tag2, string endpoint, string feedbackURI, bytes32 feedbackHash)',
  'function getClients(uint256 agentId) view returns (address[])',
  'function getSummary(uint256 agentId, address[] clients, string tag1, string tag2) view returns (uint64 count, int128 value, uint8 decimals)',
  'event NewFeedback(uint256 indexed agentId, address indexed clientAddress, uint64 feedbackIndex, int128 value, uint8 valueDecimals, string indexed indexedTag1, string tag1, string tag2, string endpoint, string feedbackURI, bytes32 feedbackHash)',
])
export const NEW_FEEDBACK = reputationAbi[3]

/** Marks a feedback as the anchor of a receipt. */
export const RECEIPT_FEEDBACK_TAG = 'zelvar-receipt'

/** In percent. What ran under a standing permission was approved by it; an expired proposal came to nothing. */
export const FEEDBACK_VALUES: ReadonlyMap<string, bigint> = new Map<ReceiptStatus, bigint>([
  ['approved', 100n],
  ['policy', 100n],
  ['declined', 0n],
  ['expired', 0n],
])

export interface FeedbackEvent {
  readonly agentId: bigint
  readonly clientAddress: Hex
  readonly feedbackIndex: bigint
  readonly value: bigint
  readonly valueDecimals: number
  readonly tag1: string
  readonly tag2: string
  readonly feedbackURI: string
  readonly feedbackHash: Hex
}

export function anchorCall(receipt: AgentReceipt): { to: Hex; data: Hex } {
  const value = FEEDBACK_VALUES.get(receipt.decision.status) ?? 0n
  const args = [
    WALLET_AGENT_ID,
    value,
    0,
    RECEIPT_FEEDBACK_TAG,
    '',
    '',
    '',
    receiptCommitment(receipt),
  ] as const
  return {
    to: REPUTATION_REGISTRY,
    data: encodeFunctionData({ abi: reputationAbi, functionName: 'giveFeedback', args }),
  }
}

/** Null for any other log. */
export function decodeNewFeedback(log: Pick<Log, 'address' | 'data' | 'topics'>): FeedbackEvent | null {
  const decoded = attempt(() =>
    isAddressEqual(log.address, REPUTATION_REGISTRY)
      ? decodeEventLog({ abi: [NEW_FEEDBACK], data: log.data, topics: log.topics })
      : undefined,
  )
  return decoded?.args ?? null
}

/** Whether it says yes: a full score, whatever its decimals. */
export function verdictOf({
  value,
  valueDecimals,
}: Pick<FeedbackEvent, 'value' | 'valueDecimals'>): 'approved' | 'declined' | 'other' {
  if (value === 0n) return 'declined'
  return value === 100n * 10n ** BigInt(valueDecimals) ? 'approved' : 'other'
}
