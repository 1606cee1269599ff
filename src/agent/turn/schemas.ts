// JSON schemas that constrain a local model's reply.

import { AGENT_TOOLS, type AgentToolName } from '#core/agent/agentTools.ts'

function callSchema(tool: object, params: object = {}): object {
  return { type: 'object', properties: { tool, ...params }, required: ['tool'], additionalProperties: false }
}

function toolSchema(name: AgentToolName): object {
  const params = AGENT_TOOLS[name].params.map((param) => [
    param.name,
    param.enum ? { enum: param.enum } : { type: 'string' },
  ])
  return callSchema({ const: name }, Object.fromEntries(params))
}

const noneSchema = callSchema({ const: 'none' })

/** A call of one of these tools with its parameters, or none. */
export const actionSchema = (names: readonly AgentToolName[]): object => ({
  anyOf: [...names.map(toolSchema), noneSchema],
})

/** Only the name of one of these tools, or none. */
export const pickSchema = (names: readonly AgentToolName[]): object =>
  callSchema({ enum: [...names, 'none'] })
