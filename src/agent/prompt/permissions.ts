import type { PanelId } from '#app/navigation/PanelId.ts'
import { hostHas } from '#config/deployment/backend.ts'
import { PAYLINK_ESCROW } from '#config/deployment/payLinks.ts'
import { AGENT_TOOLS, AGENT_TOOL_NAMES, type AgentToolName } from '#core/agent/agentTools.ts'

export interface AgentPermissions {
  /** Null means no cap. */
  readonly maxTradeUsd: number | null
  readonly disabledTools: readonly string[]
  readonly privacyEnabled: boolean
  readonly webResearch: boolean
  /** The tools that this build can carry out; all of them when absent. */
  readonly offeredTools?: readonly AgentToolName[]
}

export const DEFAULT_AGENT_PERMISSIONS: AgentPermissions = {
  maxTradeUsd: null,
  disabledTools: [],
  privacyEnabled: true,
  webResearch: false,
}

type HasPanel = (id: PanelId) => boolean

/** An action is offered as soon as its panel exists. `open` names its panel only in the call. */
export function offeredTools(hasPanel: HasPanel): AgentToolName[] {
  return AGENT_TOOL_NAMES.filter((name) => {
    const { panel } = AGENT_TOOLS[name]
    if (name === 'pay_link' && !PAYLINK_ESCROW) return false
    if (name === 'web_search' && !hostHas('/websearch')) return false
    return panel === undefined || name === 'open' || hasPanel(panel as PanelId)
  })
}

/** From the agent's settings, without their API key. */
export function agentPermissions(settings: AgentPermissions, hasPanel: HasPanel): AgentPermissions {
  const { maxTradeUsd, disabledTools, privacyEnabled, webResearch } = settings
  return { maxTradeUsd, disabledTools, privacyEnabled, webResearch, offeredTools: offeredTools(hasPanel) }
}

/** The only tools that a chat runs or proposes. */
export function enabledAgentTools(permissions: AgentPermissions): AgentToolName[] {
  return (permissions.offeredTools ?? AGENT_TOOL_NAMES).filter(
    (name) =>
      !permissions.disabledTools.includes(name) &&
      (name !== 'privacy_convert' || permissions.privacyEnabled) &&
      (name !== 'web_search' || permissions.webResearch),
  )
}
