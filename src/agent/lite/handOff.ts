// The two envelopes between the wallet and the light page, in the tab's session storage.

import type { Briefing } from '#agent/chat/conversation.ts'
import { agentKeys } from '#config/storageKeys/agent.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { isReadTool } from '#core/agent/agentTools.ts'
import { parseToolCall } from '#core/agent/parseToolCall.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { isRecord } from '#lib/isRecord.ts'
import type { ReceiptMeta } from '#receipts/core/receipt.ts'

export const AGENT_LITE_ROUTE = '/agent-lite'

/**
 * Ages up to and including these limits are accepted.
 */
const CONTEXT_LIFE_MS = 30 * 60_000
const PROPOSAL_LIFE_MS = 10 * 60_000
/**
 * How far in the future an envelope may be stamped, for a clock that was set back after writing.
 */
const CLOCK_SLACK_MS = 60_000

export type AgentLiteContext = Briefing

export interface AgentLiteProposal {
  readonly action: AgentAction
  readonly meta: ReceiptMeta
}

type Store = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> | undefined

/**
 * Merely touching sessionStorage throws where the browser blocks it, so the access itself is
 * wrapped.
 */
const session = (): Store => attempt(() => sessionStorage)

/** False when the browser wouldn't keep it. */
export function writeAgentLiteContext(
  context: AgentLiteContext,
  storage = session(),
  now = Date.now(),
): boolean {
  return write(agentKeys.liteContext, context, storage, now)
}

export function readAgentLiteContext(storage = session(), now = Date.now()): AgentLiteContext | undefined {
  const context = read(agentKeys.liteContext, CONTEXT_LIFE_MS, storage, now)
  // Checks only the permissions record and the facts list. The other fields pass unchecked, hence
  // the cast.
  const isWhole = isRecord(context?.['permissions']) && Array.isArray(context['facts'])
  return isWhole ? (context as unknown as AgentLiteContext) : undefined
}

/** False when the browser wouldn't keep it. */
export function writeAgentLiteProposal(
  action: AgentAction,
  meta: ReceiptMeta,
  storage = session(),
  now = Date.now(),
): boolean {
  return write(agentKeys.liteProposal, { action, meta }, storage, now)
}

/** Gives a proposal once. It is trusted no more than a model's output. */
export function takeAgentLiteProposal(storage = session(), now = Date.now()): AgentLiteProposal | undefined {
  const proposal = read(agentKeys.liteProposal, PROPOSAL_LIFE_MS, storage, now)
  // Removed before the content is judged, so a stale or malformed proposal is gone after one take
  // as well.
  attempt(() => storage?.removeItem(agentKeys.liteProposal))
  const action = parseToolCall(proposal?.['action'])
  // Tools that only read are refused, and so is a call that doesn't parse.
  return action && !isReadTool(action) ? { action, meta: metaOf(proposal?.['meta']) } : undefined
}

/**
 * Rebuilds the meta field by field from unknown data. The provider is 'local' whatever was stored,
 * a missing trade limit becomes null, and privacy counts as enabled unless it is exactly false.
 */
function metaOf(value: unknown): ReceiptMeta {
  const { model, permissions, prompt } = asRecord(value)
  const { maxTradeUsd, disabledTools, privacyEnabled } = asRecord(permissions)
  return {
    provider: 'local',
    model: asText(model) || 'unknown',
    permissions: {
      maxTradeUsd: asNumber(maxTradeUsd) ?? null,
      disabledTools: asList(disabledTools).map(asText),
      privacyEnabled: privacyEnabled !== false,
    },
    ...(typeof prompt === 'string' && { prompt }),
  }
}

function write(key: string, content: object, storage: Store, now: number): boolean {
  if (!storage) return false
  try {
    // content is spread last, so it must have no `v` or `createdAt` of its own. setItem throws
    // when the storage is full, which ends as false.
    storage.setItem(key, JSON.stringify({ v: 1, createdAt: now, ...content }, packBigint))
    return true
  } catch {
    return false
  }
}

function read(key: string, lifeMs: number, storage: Store, now: number) {
  // A missing item is read as '', fails to parse and ends as undefined below, like an expired one.
  const envelope = asRecord(attempt((): unknown => JSON.parse(storage?.getItem(key) ?? '', unpackBigint)))
  const { v, createdAt } = envelope
  // With a life of 30 minutes, an envelope stamped 0 is fresh at exactly 30 minutes and stale at
  // 31. Read 30 seconds before its stamp it still passes; two minutes before, it doesn't.
  const isFresh =
    typeof createdAt === 'number' && now - createdAt <= lifeMs && createdAt <= now + CLOCK_SLACK_MS
  return v === 1 && isFresh ? envelope : undefined
}

/**
 * JSON.stringify throws on a bigint, so 5n is stored as {"$bigint":"5"}.
 */
function packBigint(_: string, value: unknown): unknown {
  return typeof value === 'bigint' ? { $bigint: String(value) } : value
}

function unpackBigint(_: string, value: unknown): unknown {
  // Only an object with this single key is turned back. Digits that BigInt can't read throw inside
  // the parse, and the whole envelope is then refused.
  const digits = isRecord(value) && Object.keys(value).length === 1 ? value['$bigint'] : undefined
  return typeof digits === 'string' ? BigInt(digits) : value
}
