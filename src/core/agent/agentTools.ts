import { HELLOTRADE_ENABLED, HYPERLIQUID_ENABLED } from '#config/deployment/venueSwitches.ts'

import { ACTION_TOOLS } from './actionTools.ts'
import type { AgentAction } from './agentAction.ts'
import { READ_TOOLS } from './readTools.ts'
import type { ToolEntry } from './toolEntry.ts'

export type AgentToolName = keyof typeof READ_TOOLS | keyof typeof ACTION_TOOLS

export interface AgentTool extends ToolEntry {
  readonly name: AgentToolName
  readonly kind: 'read' | 'action'
}

const named = (entries: Record<string, ToolEntry>, kind: AgentTool['kind']) =>
  Object.entries(entries).map(([name, entry]) => [name, { name, kind, ...entry }])

/** Everything the agent may do, in the order of every list that is built from it. */
export const AGENT_TOOLS = Object.fromEntries([
  ...named(READ_TOOLS, 'read'),
  ...named(ACTION_TOOLS, 'action'),
]) as Readonly<Record<AgentToolName, AgentTool>>

const VENUES: Partial<Record<AgentToolName, boolean>> = {
  hl_perps: HYPERLIQUID_ENABLED,
  hello_perps: HELLOTRADE_ENABLED,
}

/** The catalogue without the tools of venues that this build has switched off. */
export const AGENT_TOOL_NAMES: readonly AgentToolName[] = Object.values(AGENT_TOOLS)
  .map(({ name }) => name)
  .filter((name) => VENUES[name] ?? true)

export function isAgentTool(name: string): name is AgentToolName {
  return Object.hasOwn(AGENT_TOOLS, name)
}

export function isReadTool({ tool }: AgentAction): boolean {
  return isAgentTool(tool) && AGENT_TOOLS[tool].kind === 'read'
}
