import type { AgentToolGroup } from './toolLists.ts'

export interface AgentToolParam {
  readonly name: string
  /** Shown to the model, and to the person when the parameter is missing. */
  readonly desc: string
  readonly required?: boolean
  /** The only values accepted, in their canonical form. */
  readonly enum?: readonly string[]
}

/** A row of the catalogue. Its key is the tool's name. */
export interface ToolEntry {
  readonly group: AgentToolGroup
  /** Listed in full in the compact prompt of small models. */
  readonly core?: boolean
  /** The id of the panel that carries an action out. */
  readonly panel?: string
  /** False for an action that writes no receipt. */
  readonly receipt?: boolean
  readonly params: readonly AgentToolParam[]
  readonly summary: string
  /** Narrows what a small model may pick from. A match never runs a tool by itself. */
  readonly triggers: RegExp
}

export function agentParam(
  name: string,
  desc: string,
  extra: Pick<AgentToolParam, 'required' | 'enum'> = {},
): AgentToolParam {
  return { name, desc, ...extra }
}

// A lookbehind instead of \b, so that an alternative may begin with "$".
export const wordStarts = ({ source }: RegExp): RegExp => new RegExp(`(?<!\\w)(?:${source})`, 'i')

export const words = ({ source }: RegExp): RegExp => wordStarts(new RegExp(`(?:${source})\\b`))
