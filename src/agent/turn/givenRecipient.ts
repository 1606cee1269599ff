import type { ChatMessage } from '#agent/backend/agentBackend.ts'
import type { AgentContext } from '#agent/prompt/agentContext.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { isAddressWithEnding } from '#core/chains/addressClass.ts'

import { isToolResult } from './history.ts'
import { isLongAddress, isTyped } from './namedAddresses.ts'

/**
 * A model may miscopy a name or an address, or take a stranger's. Money goes only where the person wrote, letter by letter,
 * or to an address of their own.
 */
export function withGivenRecipient(
  action: AgentAction,
  messages: readonly ChatMessage[],
  { account }: Pick<AgentContext, 'account'>,
): AgentAction {
  const name = action.tool === 'privacy_convert' ? 'address' : 'to'
  // As the form reads it.
  const recipient = action[name]?.trim()
  if (!['send', 'pay', 'privacy_convert'].includes(action.tool) || !recipient) return action
  const written = messages
    .filter((message) => message.role === 'user' && !isToolResult(message))
    // As "mira dot eth" is heard.
    .flatMap(({ content }) => [content, content.replace(/\s+dot\s+/gi, '.')])
  const own = isLongAddress(recipient) ? [JSON.stringify(account)] : []
  const isGiven = !isAddressWithEnding(recipient) && isTyped(recipient, [...written, ...own])
  return { ...action, [name]: isGiven ? recipient : undefined }
}
