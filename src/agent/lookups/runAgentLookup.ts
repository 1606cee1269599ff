import { type AgentContext, EMPTY_AGENT_CONTEXT } from '#agent/prompt/agentContext.ts'
import { sanitizeUntrusted } from '#agent/prompt/framing.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import type { READ_TOOLS } from '#core/agent/readTools.ts'

import type { Lookup } from './lookup.ts'

interface LookupRow {
  /** On first use: a chat that asks for no quote never loads the routing engine. */
  load: () => Promise<{ lookUp: Lookup }>
  status: (action: AgentAction) => string
}

const LOOKUPS = new Map<string, LookupRow>(
  Object.entries({
    search: { load: () => import('./search.ts'), status: ({ query = '' }) => `Looking up ${query}…` },
    scan: { load: () => import('./scan.ts'), status: ({ token = '' }) => `Scanning ${token}…` },
    web_search: {
      load: () => import('./webSearch.ts'),
      status: ({ query = '' }) => `Searching the web for ${query}…`,
    },
    portfolio: {
      load: () => import('./portfolio.ts'),
      status: () => 'Reading your holdings on every chain…',
    },
    positions: { load: () => import('./positions.ts'), status: () => 'Reading your open positions…' },
    rules: { load: () => import('./rules.ts'), status: () => 'Checking the rules armed on this device…' },
    activity: { load: () => import('./activity.ts'), status: () => 'Reading your recent swaps…' },
    address: {
      load: () => import('./address.ts'),
      status: ({ chain = '' }) => `Finding your ${chain} address…`,
    },
    quote: {
      load: () => import('./quote.ts'),
      status: ({ amount = '', from = '', to = '' }) => `Getting a live quote: ${amount} ${from} → ${to}…`,
    },
    intents_quote: {
      load: () => import('./intentsQuote.ts'),
      status: ({ amount = '', from = '', to = '', to_chain: chain }) =>
        `Asking NEAR Intents solvers: ${amount} ${from} → ${to}${chain ? ` on ${chain}` : ''}…`,
    },
    trending: {
      load: () => import('./trending.ts'),
      status: ({ chain = 'Monad' }) => `Checking what's moving on ${chain}…`,
    },
  } satisfies Record<keyof typeof READ_TOOLS, LookupRow>),
)

/** Runs one read tool. A failure is an answer too: the model is told not to guess. */
export async function runAgentLookup(
  action: AgentAction,
  context: AgentContext = EMPTY_AGENT_CONTEXT,
): Promise<string> {
  try {
    const tool = await LOOKUPS.get(action.tool)?.load()
    return tool ? await tool.lookUp(action, context) : 'Unknown tool.'
  } catch (error) {
    const message = sanitizeUntrusted(error instanceof Error ? error.message : String(error), 160)
    return `That look-up failed (${message}). Tell the user it failed; do not guess the answer.`
  }
}

export function lookupStatusText(action: AgentAction): string {
  return LOOKUPS.get(action.tool)?.status(action) ?? 'Working…'
}
