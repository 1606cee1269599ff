import type { ChatMessage } from '#agent/backend/agentBackend.ts'

/** A look-up's result goes back to the model as a user message that starts with this. */
export const TOOL_RESULT_PREFIX = 'Tool result:\n'

const MAX_RESULT_LENGTH = 1600

export const isToolResult = ({ content }: ChatMessage) => content.startsWith(TOOL_RESULT_PREFIX)

export function lastUserText(messages: readonly ChatMessage[]): string {
  return messages.findLast((message) => message.role === 'user' && !isToolResult(message))?.content ?? ''
}

/** The system message and the newest messages that fit `budget` characters beside it: two at least. */
export function trimHistory(messages: readonly ChatMessage[], budget: number): ChatMessage[] {
  const system = messages[0]?.role === 'system' ? messages[0] : undefined
  const kept: ChatMessage[] = []
  let total = system?.content.length ?? 0
  for (const message of messages
    .slice(system ? 1 : 0)
    .map(withShortResult)
    .toReversed()) {
    total += message.content.length
    if (total > budget && kept.length >= 2) break
    kept.unshift(message)
  }
  return system?.content ? [system, ...kept] : kept
}

function withShortResult(message: ChatMessage): ChatMessage {
  if (!isToolResult(message) || message.content.length <= MAX_RESULT_LENGTH) return message
  return { ...message, content: `${message.content.slice(0, MAX_RESULT_LENGTH)}\n…(cut)` }
}
