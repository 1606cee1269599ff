import { asRecord, asText } from '#lib/asValue.ts'

import type { AgentAction } from './agentAction.ts'
import { AGENT_TOOLS, isAgentTool } from './agentTools.ts'
import type { AgentToolParam } from './toolEntry.ts'

const MAX_VALUE_LENGTH = 200
/** They would let a card show "500" as "005", and before an unattended run the card is all that the person sees. */
const REORDERING = /\p{Bidi_Control}/gu

/** The only way from a model's output to an action: a catalogue tool with its own parameters, as texts. */
export function parseToolCall(value: unknown): AgentAction | undefined {
  const call = asRecord(value)
  const tool = asText(call['tool'])
  if (!isAgentTool(tool)) return undefined
  const given = AGENT_TOOLS[tool].params.flatMap((param) => {
    const text = paramValue(param, call[param.name])
    return text ? [[param.name, text] as const] : []
  })
  return { tool, ...Object.fromEntries(given) }
}

/** The required parameters that the action lacks, in catalogue order. */
export function missingParams(action: AgentAction): string[] {
  const params = isAgentTool(action.tool) ? AGENT_TOOLS[action.tool].params : []
  return params.filter(({ name, required }) => required && !action[name]).map(({ name }) => name)
}

function paramValue(param: AgentToolParam, value: unknown): string | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined
  const text = String(value).replace(REORDERING, '').trim().slice(0, MAX_VALUE_LENGTH)
  // Small models copy the placeholders of the prompt's examples.
  if (text === '…' || (text.startsWith('<') && text.endsWith('>'))) return undefined
  return param.enum ? param.enum.find((known) => known.toLowerCase() === text.toLowerCase()) : text
}
