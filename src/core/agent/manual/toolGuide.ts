/*
 * Renders the tool catalogue as the manual's middle chapter. Each entry of AGENT_TOOLS is joined
 * with its title and note from TOOL_NOTES, then listed under its kind, read or action. It all
 * happens at module load, so a catalogue change reaches the manual without an edit here.
 */
import { AGENT_TOOLS, type AgentTool } from '#core/agent/agentTools.ts'

import { TOOL_NOTES } from './toolNotes.ts'

function section({ name, params, summary }: AgentTool): string {
  const [title, note] = TOOL_NOTES[name]
  // The angle brackets matter: parseToolCall drops a value like `<token>` when a model copies it.
  const example = {
    tool: name,
    ...Object.fromEntries(params.map((param) => [param.name, `<${param.name}>`])),
  }
  // The `feed` of trending becomes "- feed: which list; one of trending, gainers, new, volume".
  const lines = params.map(
    (param) =>
      `- ${param.name}${param.required ? ' (required)' : ''}: ${param.desc}${param.enum ? `; one of ${param.enum.join(', ')}` : ''}`,
  )
  // A tool without parameters, such as rules, has an empty last part, which the filter removes.
  return [
    `### \`${name}\` — ${title}`,
    `\`\`\`json\n${JSON.stringify(example)}\n\`\`\``,
    `${summary} ${note}`,
    lines.join('\n'),
  ]
    .filter(Boolean)
    .join('\n\n')
}

/**
 * Tools keep the catalogue's order.
 */
const sections = (kind: AgentTool['kind']) =>
  Object.values(AGENT_TOOLS)
    .filter((tool) => tool.kind === kind)
    .map(section)
    .join('\n\n')

/** Written from the catalogue, so that the two cannot disagree. */
export const AGENT_TOOL_GUIDE = `# ZELVAR Agent — Tool Catalog

## Call format

To use a tool, reply with only one JSON object on a line of its own, {"tool":"<name>", …params}, with no prose before or after it, and wait for the result. A cloud model may use native function calling instead, with the same names and parameters.

- Read tools run by themselves, and their result is fed back to you.
- Action tools only raise an approval card. Afterwards, tell the user what you proposed.
- Use exactly one tool in a reply. Several steps take several replies. Never call the same read tool twice with the same parameters.
- Leave out the parameters that the user did not give. If a required one is missing, ask for it in one short question.
- A parameter with a fixed set of values accepts only those values.
- Amounts are decimal texts in the token's own units. Write symbols as the wallet state does. Give a token by its contract address or mint when its symbol is ambiguous or it is not held yet.

## Read tools (auto-run, safe, no approval)

${sections('read')}

## Action tools (proposals: the user approves)

${sections('action')}
`
