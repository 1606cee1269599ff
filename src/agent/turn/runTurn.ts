import type { ChatMessage } from '#agent/backend/agentBackend.ts'
import { lookupStatusText, runAgentLookup } from '#agent/lookups/runAgentLookup.ts'
import { type AgentContext, EMPTY_AGENT_CONTEXT } from '#agent/prompt/agentContext.ts'
import { enabledAgentTools } from '#agent/prompt/permissions.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { AGENT_TOOLS, type AgentTool, isAgentTool } from '#core/agent/agentTools.ts'
import { missingParams } from '#core/agent/parseToolCall.ts'
import { READ_TOOLS } from '#core/agent/readTools.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { holdPhraseBack } from '#security/outgoing/heldBack.ts'

import { withGivenRecipient } from './givenRecipient.ts'
import { TOOL_RESULT_PREFIX, trimHistory } from './history.ts'
import { addressesIn } from './namedAddresses.ts'
import { turnT } from './texts.ts'
import { type PickOptions, extractMeantCall, extractToolCall, pickTool } from './toolCalls.ts'

export interface TurnOptions extends PickOptions {
  readonly context?: AgentContext
  /** The whole text to show so far: the streamed reply, or the status of a look-up. */
  readonly onText?: (text: string) => void
  readonly runTool?: (action: AgentAction, context: AgentContext) => Promise<string>
  readonly toolTimeoutMs?: number
}

export interface TurnResult {
  readonly text: string
  /** A complete proposal of an enabled tool. The turn itself never carries one out. */
  readonly action?: AgentAction
  /** The read tools that ran, in order. */
  readonly used: readonly string[]
}

const MAX_TURN_PASSES = 5
/** Characters, the system message included: what fits a local model's context beside its reply. */
const HISTORY_BUDGET = 5200

/** Answers one message: the model looks things up until it answers in words or proposes an action. */
export async function runTurn(messages: readonly ChatMessage[], options: TurnOptions): Promise<TurnResult> {
  const { permissions, signal } = options
  const conversation = [...messages]
  const used: string[] = []
  const done = new Set<string>()

  for (let pass = 0; pass < MAX_TURN_PASSES; pass++) {
    if (signal?.aborted) return { text: '', used }
    const { text, call } = await askModel(conversation, pass === 0, options)
    if (signal?.aborted) return { text, used }
    if (!call) return { text: sentenceOf(text), used }

    // The prompt lists only enabled tools, but a model can be talked into naming any.
    const name = enabledAgentTools(permissions).find((enabled) => enabled === call.tool)
    if (!name) return { text: turnT('toolOff', { tool: call.tool }), used }
    if (AGENT_TOOLS[name].kind === 'action') {
      const action = withGivenRecipient(call, messages, options.context ?? EMPTY_AGENT_CONTEXT)
      const missing = missingParams(action)
      return missing.length > 0
        ? { text: askForMissingParams(AGENT_TOOLS[name], missing), used }
        : { text, action, used }
    }

    const callText = JSON.stringify(call)
    if (done.has(callText)) return { text: wordsOf(text) || turnT('alreadyLookedUp'), used }
    done.add(callText)
    used.push(name)
    options.onText?.(`🔎 ${lookupStatusText(call)}`)
    const own = name === 'address' && (await ownAddressText(call, options.context))
    // In the wallet's own words: a model could put another one in its place. What else was asked stands before it.
    if (own) {
      const others = wordsOf(text)
      return { text: others && addressesIn(others).length === 0 ? `${others}\n\n${own}` : own, used }
    }
    const result = await lookUp(call, options)
    conversation.push(
      { role: 'assistant', content: text || callText },
      {
        role: 'user',
        content: `${TOOL_RESULT_PREFIX}${result}\n\nAnswer the user's question from this. Do not call the same tool again.`,
      },
    )
  }
  return { text: turnT('gaveUp'), used }
}

async function askModel(
  conversation: readonly ChatMessage[],
  isFirstPass: boolean,
  options: TurnOptions,
): Promise<{ text: string; call: AgentAction | undefined }> {
  const { verbose, writesCalls } = options.provider
  const needsPicker = !verbose && !writesCalls
  const messages = verbose ? [...conversation] : trimHistory(conversation, HISTORY_BUDGET)

  const picked = needsPicker && isFirstPass ? await pickTool(messages, options) : undefined
  if (picked || options.signal?.aborted) return { text: '', call: picked }

  const text = await streamReply(messages, options)
  const call = extractToolCall(text)
  if (call || options.signal?.aborted) return { text, call }

  const withReply = [...messages, { role: 'assistant', content: text } as const]
  if (needsPicker)
    return {
      text,
      call: isFirstPass ? undefined : await pickTool(withReply, options, Object.keys(READ_TOOLS)),
    }
  return { text, call: isFirstPass ? await extractMeantCall(withReply, options) : undefined }
}

async function streamReply(
  messages: readonly ChatMessage[],
  { provider, signal, onText }: TurnOptions,
): Promise<string> {
  let text = ''
  for await (const piece of provider.streamChat(messages, signal)) {
    if (signal?.aborted) break
    text += piece
    onText?.(text)
  }
  return text
}

function lookUp(call: AgentAction, options: TurnOptions): Promise<string> {
  const { runTool = runAgentLookup, context = EMPTY_AGENT_CONTEXT, toolTimeoutMs = 25_000 } = options
  const run = async () => {
    await holdPhraseBack(Object.values(call).join('\n'))
    return runTool(call, context)
  }
  return withTimeout(
    run().catch(() => 'That look-up failed. Tell the user it failed; do not guess the answer.'),
    toolTimeoutMs,
    "The data source didn't respond in time. Tell the user the lookup failed and suggest trying again shortly.",
  )
}

/** Nothing where the account has no address on that network, which the model may then explain. */
async function ownAddressText(
  { chain = '' }: AgentAction,
  { account } = EMPTY_AGENT_CONTEXT,
): Promise<string | undefined> {
  const { addressForChain } = await import('#agent/lookups/address.ts')
  const { label: network = '', address, isEvm } = (await addressForChain(account, chain)) ?? {}
  return address && turnT(isEvm ? 'ownEvmAddress' : 'ownAddress', { network, address })
}

/** A reply that is only the call again is no answer. */
function wordsOf(reply: string): string {
  return reply.replace(/```\w*|\{[^{}]*\}/g, '').trim()
}

/** A reply that is nothing but the call of a tool that doesn't exist would be shown as code. */
function sentenceOf(reply: string): string {
  const tool = wordsOf(reply) === '' ? /"tool"\s*:\s*"([a-z_]+)"/.exec(reply)?.[1] : undefined
  return tool && tool !== 'none' && !isAgentTool(tool) ? turnT('toolOff', { tool }) : reply
}

function askForMissingParams({ params }: AgentTool, missing: readonly string[]): string {
  const list = params
    .filter(({ name }) => missing.includes(name))
    .map(
      (param) =>
        `${param.name.replaceAll('_', ' ')} (${param.desc}${param.enum ? `: ${param.enum.join(', ')}` : ''})`,
    )
    .join('; ')
  return turnT(missing.length === 1 ? 'needOne' : 'needMore', { list })
}
