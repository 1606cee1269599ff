import { AGENT_TOOLS, type AgentTool } from '#core/agent/agentTools.ts'
import { AGENT_TOOL_GROUP_TITLES } from '#core/agent/toolLists.ts'

import { type AgentPermissions, enabledAgentTools } from './permissions.ts'

/** The tool list for small models: core tools in full, the others by name. */
export function compactToolGuide(permissions: AgentPermissions): string {
  const tools = enabledAgentTools(permissions).map((name) => AGENT_TOOLS[name])
  const others = tools.filter(({ core }) => !core)
  const groupLines = [...new Set(others.map(({ group }) => group))].map((group) => {
    const names = others
      .filter((tool) => tool.group === group)
      .map(({ name, summary }) => `${name} (${summaryClause(summary, 48)})`)
    return `${AGENT_TOOL_GROUP_TITLES[group]}: ${names.join('; ')}`
  })
  return [
    ...tools.filter(({ core }) => core).map(coreLine),
    '',
    'MORE TOOLS — name one as {"tool":"<name>"} and the wallet asks you for its details:',
    ...groupLines,
  ].join('\n')
}

function coreLine({ name, params, summary, kind }: AgentTool): string {
  const call = {
    tool: name,
    ...Object.fromEntries(params.map((param) => [param.name, param.enum?.join('|') ?? '…'])),
  }
  return `${JSON.stringify(call)} — ${summaryClause(summary, 90)}${kind === 'action' ? ' (PROPOSE — user approves)' : ''}`
}

/** A summary's first clause, in at most `max` characters. */
export function summaryClause(text: string, max = 70): string {
  const [clause = ''] = text.split(/(?<=[a-z)])[:.—] /)
  return clause.length > max ? `${clause.slice(0, max - 1)}…` : clause
}
