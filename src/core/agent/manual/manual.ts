import { AGENT_CAPABILITIES } from './capabilities.ts'
import { AGENT_SYSTEM_PROMPT } from './roleAndRules.ts'
import { AGENT_TOOL_GUIDE } from './toolGuide.ts'

/** The build publishes exactly this as `/agent/manual`. Any change to it changes the hash that new receipts carry. */
export const AGENT_MANUAL = [AGENT_SYSTEM_PROMPT, AGENT_TOOL_GUIDE, AGENT_CAPABILITIES].join('\n')
