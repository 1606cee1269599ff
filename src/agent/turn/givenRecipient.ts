import type { ChatMessage } from '#agent/backend/agentBackend.ts'
import type { AgentContext } from '#agent/prompt/agentContext.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { isAddressWithEnding } from '#core/chains/addressClass.ts'

import { isToolResult } from './history.ts'

/** Names are short enough to be recognised. */
const ADDRESS = /^[\w:-]{26,}$/

/** A model may miscopy an address, or take a stranger's. Money goes only to one that the person wrote, or to their own. */
export function withGivenRecipient(
  action: AgentAction,
  messages: readonly ChatMessage[],
  { account }: Pick<AgentContext, 'account'>,
): AgentAction {
  const name = action.tool === 'privacy_convert' ? 'address' : 'to'
  const recipient = action[name] ?? ''
  if (!['send', 'pay', 'privacy_convert'].includes(action.tool)) return action
  if (isAddressWithEnding(recipient)) return { ...action, [name]: undefined }
  if (!ADDRESS.test(recipient)) return action
  const written = messages
    .filter((message) => message.role === 'user' && !isToolResult(message))
    .map(({ content }) => content.replace(/\s/g, ''))
  const given = [...written, JSON.stringify(account)].join('\n')
  const isGiven = recipient.startsWith('0x')
    ? given.toLowerCase().includes(recipient.toLowerCase())
    : given.includes(recipient)
  return isGiven ? action : { ...action, [name]: undefined }
}
