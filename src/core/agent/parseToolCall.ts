import { asRecord, asText } from '#lib/asValue.ts'

import type { AgentAction } from './agentAction.ts'
import { AGENT_TOOLS, isAgentTool } from './agentTools.ts'
import type { AgentToolParam } from './toolEntry.ts'

const MAX_VALUE_LENGTH = 200
/** How models fill in a choice that nobody made. */
const NO_CHOICE = /^(?:none|null|undefined|n\/a)$/i
/** They would let a card show "500" as "005", and before an unattended run the card is all that the person sees. */
const REORDERING = /\p{Bidi_Control}/gu

/**
 * The only way from a model's output to an action: a catalogue tool with its own parameters, as texts. An empty one is a
 * choice that the tool doesn't have.
 */
export function parseToolCall(value: unknown): AgentAction | undefined {
  const call = asRecord(value)
  const tool = asText(call['tool'])
  if (!isAgentTool(tool)) return undefined
  const given = AGENT_TOOLS[tool].params.flatMap((param) => {
    const text = paramValue(param, call[param.name])
    return text === undefined ? [] : [[param.name, text] as const]
  })
  return { tool, ...Object.fromEntries(given) }
}

/**
 * What the action lacks, in catalogue order: required parameters, and any choice that wasn't understood. A panel would choose
 * for itself there.
 */
export function missingParams(action: AgentAction): string[] {
  const params = isAgentTool(action.tool) ? AGENT_TOOLS[action.tool].params : []
  // The others watch launchpads, which only two networks have.
  const isAnywhere = action.tool === 'watch' && action['kind'] === 'price'
  return params
    .filter(({ name, required }) =>
      required ? !action[name] : action[name] === '' && !(isAnywhere && name === 'chain'),
    )
    .map(({ name }) => name)
}

function paramValue(param: AgentToolParam, value: unknown): string | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined
  const text = String(value).replace(REORDERING, '').trim().slice(0, MAX_VALUE_LENGTH)
  // Small models copy the placeholders of the prompt's examples.
  if (text === '' || text === '…' || (text.startsWith('<') && text.endsWith('>'))) return undefined
  if (!param.enum) return text
  if (NO_CHOICE.test(text) || text === param.enum.join('|')) return undefined
  return param.enum.find((known) => known.toLowerCase() === text.toLowerCase()) ?? ''
}
