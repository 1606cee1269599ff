import { asRecord } from '#lib/asValue.ts'
import { isHex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'

/** What the agent proposed, under which rules, what the person decided and what ran. A stored and signed format. */
export interface AgentReceipt {
  readonly v: 1
  readonly id: string
  readonly proposedAt: number
  /** Position in this device's chain, from 1. Receipts older than the chain have none. */
  readonly nonce?: number
  /** The predecessor's `receiptHash` at the time of the proposal; null for the first. */
  readonly prev?: string | null
  readonly prompt?: string
  readonly agent: Omit<ReceiptMeta, 'prompt'> & { readonly manualHash: string }
  readonly action: ReceiptAction
  readonly decision: {
    readonly status: ReceiptStatus
    readonly decidedAt?: number
    /** The agent vault's session key, with the status `policy`. */
    readonly policySigner?: string
  }
  readonly execution?: ReceiptExecution & { readonly recordedAt: number }
  readonly signer?: ReceiptSigner
  readonly anchor?: ReceiptAnchor
}

export type ReceiptStatus = 'proposed' | 'approved' | 'declined' | 'expired' | 'policy'

export interface ReceiptAction {
  readonly tool: string
  readonly args: Readonly<Record<string, string>>
}

/** Who proposes, as the proposer tells it. */
export interface ReceiptMeta {
  readonly provider: 'local' | 'cloud'
  readonly model: string
  readonly permissions: {
    readonly maxTradeUsd: number | null
    readonly disabledTools: readonly string[]
    readonly privacyEnabled: boolean
  }
  /** The person's message that led to the proposal. */
  readonly prompt?: string
}

export interface ReceiptExecution {
  /** A chain's id, or the name of a rail that has none. */
  readonly chainId: string
  /** A transaction hash, a rail's order id, or `rule:<id>`. */
  readonly hash: string
  readonly explorer?: string
  readonly summary: string
}

export interface ReceiptSigner {
  readonly scheme: 'eip191'
  readonly address: string
  readonly signature: string
  readonly signedAt: number
}

export interface ReceiptAnchor {
  readonly chainId: 'monad'
  readonly registry: string
  readonly agentId: string
  readonly client: string
  readonly txHash: string
  readonly feedbackIndex?: string
  readonly anchoredAt: number
}

export function isReceipt(value: unknown): value is AgentReceipt {
  const { v, id, proposedAt, nonce, prev, agent, action, decision } = asRecord(value)
  const texts = [id, asRecord(agent)['manualHash'], asRecord(action)['tool'], asRecord(decision)['status']]
  return (
    v === 1 &&
    texts.every((text) => typeof text === 'string') &&
    typeof proposedAt === 'number' &&
    (nonce === undefined || (typeof nonce === 'number' && Number.isInteger(nonce) && nonce >= 1)) &&
    (prev === undefined || prev === null || isHex(prev, 32)) &&
    isRecord(asRecord(action)['args'])
  )
}
