// What the agent tab and the light page share: a conversation, and what the model and a receipt get of it.

import type { AgentBackend, ChatMessage } from '#agent/backend/agentBackend.ts'
import type { AgentContext } from '#agent/prompt/agentContext.ts'
import { buildSystemMessage } from '#agent/prompt/buildSystemMessage.ts'
import type { AgentPermissions } from '#agent/prompt/permissions.ts'
import { runTurn, type TurnOptions, type TurnResult } from '#agent/turn/runTurn.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { ReceiptMeta } from '#receipts/core/receipt.ts'

export interface AgentChatMessage {
  readonly role: 'user' | 'assistant'
  readonly text: string
  readonly action?: AgentAction | undefined
  /** The look-ups that the answer ran. */
  readonly used?: readonly string[]
  /** Its card has run unattended. */
  readonly spent?: boolean
}

export interface Briefing extends AgentContext {
  readonly permissions: AgentPermissions
  readonly facts: readonly string[]
}

/** Answers the last message. Earlier proposals are kept from the model, which would repeat them. */
export async function answer(
  provider: AgentBackend,
  { permissions, facts, ...context }: Briefing,
  conversation: readonly AgentChatMessage[],
  options: Pick<TurnOptions, 'signal' | 'onText'>,
): Promise<TurnResult> {
  const { portfolio, homeBase, holdings, hidden } = context
  const system = buildSystemMessage(portfolio, homeBase, {
    verbose: provider.verbose,
    permissions,
    holdings,
    hidden,
    facts,
  })
  const history = conversation
    .filter(({ action }) => !action)
    .map(({ role, text }): ChatMessage => ({ role, content: text }))
  return runTurn([{ role: 'system', content: system }, ...history], {
    ...options,
    provider,
    permissions,
    context,
  })
}

/** A reply without its tool call, also one that is still being written. */
export const withoutCall = (reply: string): string =>
  reply.replace(/```(?:json)?|\{[^{}]*"tool"[^{}]*(?:\}|$)/g, '').trim()

/** For the proposal at `at`. */
export function receiptMetaOf(
  model: Pick<ReceiptMeta, 'provider' | 'model'>,
  { maxTradeUsd, disabledTools, privacyEnabled }: AgentPermissions,
  conversation: readonly AgentChatMessage[],
  at: number,
): ReceiptMeta {
  const prompt = conversation.slice(0, at).findLast(({ role }) => role === 'user')?.text
  return { ...model, permissions: { maxTradeUsd, disabledTools, privacyEnabled }, ...(prompt && { prompt }) }
}
