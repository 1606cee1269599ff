// The three ways from a model to a tool call: it writes one, it picks one from a list, or it is asked what it meant.

import type { AgentBackend, ChatMessage } from '#agent/backend/agentBackend.ts'
import { summaryClause } from '#agent/prompt/compactToolGuide.ts'
import {
  type AgentPermissions,
  DEFAULT_AGENT_PERMISSIONS,
  enabledAgentTools,
} from '#agent/prompt/permissions.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { AGENT_TOOLS, type AgentToolName } from '#core/agent/agentTools.ts'
import { EAST_ASIAN_TRIGGERS } from '#core/agent/eastAsianTriggers.ts'
import { parseToolCall } from '#core/agent/parseToolCall.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import { lastUserText } from './history.ts'
import { actionSchema, pickSchema } from './schemas.ts'

/**
 * runTurn's own options extend this type, so one object travels unchanged from the turn into
 * pickTool and extractMeantCall.
 */
export interface PickOptions {
  readonly provider: AgentBackend
  readonly permissions: AgentPermissions
  readonly signal?: AbortSignal | undefined
}

/**
 * The "none" answer gives the model a valid way to decline, matching the none branch that
 * actionSchema adds.
 */
const ACTION_EXTRACT_PROMPT =
  'From the conversation above, output ONLY a JSON object for the single wallet action the user asked for (fill the params you know). If they did not ask for a wallet action, output {"tool":"none"}.'

/** The first flat JSON object in a reply that names a tool. */
export function extractToolCall(text: string): AgentAction | undefined {
  // The pattern can't cross a nested brace, so it sees innermost objects. {"tool":"send","to":"x"}
  // matches whole, but in {"tool":"send","args":{"to":"x"}} it finds just {"to":"x"}, which names
  // no tool, and the result is undefined.
  const call = text.match(/\{[^{}]*\}/g)?.find((object) => /"tool"\s*:\s*"[a-z_]+"/.test(object))
  return call ? parseToolCall(attempt((): unknown => JSON.parse(call))) : undefined
}

/**
 * Disabled tools are never candidates, whatever the text says, because the filter starts from the
 * enabled ones.
 */
export function triggeredTools(text: string, permissions = DEFAULT_AGENT_PERMISSIONS): AgentToolName[] {
  // Words after the first 600 characters trigger nothing.
  const said = text.slice(0, 600)
  return enabledAgentTools(permissions).filter(
    (name) => AGENT_TOOLS[name].triggers.test(said) || EAST_ASIAN_TRIGGERS[name]?.test(said),
  )
}

/** For small models: first the tool, among those that the person's own words trigger, then its parameters. */
export async function pickTool(
  messages: readonly ChatMessage[],
  options: PickOptions,
  excluded: readonly string[] = [],
): Promise<AgentAction | undefined> {
  // runTurn's later passes exclude the read tools here, which leaves tools that propose an action.
  const candidates = triggeredTools(lastUserText(messages), options.permissions).filter(
    (name) => !excluded.includes(name),
  )
  // Without a trigger the model isn't asked at all, so plain talk costs no extra request.
  if (candidates.length === 0) return undefined
  const pick = asRecord(await askForJson(messages, pickPrompt(candidates), pickSchema(candidates), options))
  // The answer is matched against the candidates rather than trusted as a string: "none", a failed
  // request and an unlisted name all end as undefined.
  const tool = candidates.find((name) => name === pick['tool'])
  if (!tool) return undefined
  // With no parameters to fill, the second request is skipped.
  if (AGENT_TOOLS[tool].params.length === 0) return { tool }
  // The schema requires just the tool's name, so a call with parameters left out still comes back.
  // For an action, runTurn then asks the person for what is missing.
  const call = parseToolCall(await askForJson(messages, fillPrompt(tool), actionSchema([tool]), options))
  // The schema also lets the model answer "none" at this stage, which drops the pick.
  return call?.tool === tool ? call : undefined
}

/** For a model that spoke of an action without calling it. */
export async function extractMeantCall(
  messages: readonly ChatMessage[],
  options: PickOptions,
): Promise<AgentAction | undefined> {
  // The person's words must trigger some tool before the model is asked; its own talk of an action
  // isn't enough.
  if (triggeredTools(lastUserText(messages), options.permissions).length === 0) return undefined
  const schema = actionSchema(enabledAgentTools(options.permissions))
  return parseToolCall(await askForJson(messages, ACTION_EXTRACT_PROMPT, schema, options))
}

/** Nothing after an error or an abort: the reply in words then stands. */
async function askForJson(
  messages: readonly ChatMessage[],
  content: string,
  schema: object,
  { provider, signal }: PickOptions,
): Promise<unknown> {
  // A backend without completeJSON yields undefined, the same as a rejected request, so callers
  // handle one empty case.
  const reply = await provider
    .completeJSON?.([...messages, { role: 'user', content }], schema, signal)
    .catch(() => undefined)
  // An abort can come while the request is pending, so a reply that arrives afterwards is dropped.
  return signal?.aborted ? undefined : reply
}

function pickPrompt(candidates: readonly AgentToolName[]): string {
  return [
    "Which ONE wallet tool does the user's last message need? Choose from:",
    ...candidates.map((name) => {
      const { summary, kind } = AGENT_TOOLS[name]
      return `- ${name}: ${summaryClause(summary, 110)} ${kind === 'action' ? '(proposes; the user approves)' : '(look-up)'}`
    }),
    '- none: they are just talking, or asking something no tool answers.',
    'Reply with ONLY {"tool":"<name>"}.',
  ].join('\n')
}

/**
 * Required parameters are marked here in words, since the schema doesn't enforce them.
 */
function fillPrompt(tool: AgentToolName): string {
  const { summary, params } = AGENT_TOOLS[tool]
  return [
    `Fill in the "${tool}" tool from what the user actually said. ${summary}`,
    ...params.map(
      (param) =>
        `- ${param.name}: ${param.desc}${param.enum ? ` — one of ${param.enum.join(' | ')}` : ''}${param.required ? ' (needed)' : ''}`,
    ),
    'Use the symbols from WALLET STATE. LEAVE OUT any param the user did not give — never guess an amount, an address or a chain.',
    `Reply with ONLY the JSON object, starting {"tool":"${tool}"`,
  ].join('\n')
}
