import type { AgentAction } from '#core/agent/agentAction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { hasPanel, ROOMS } from './wiring/rooms.ts'
import type { Arrival } from './wiring/RoomWiring.ts'

/**
 * The panel that carries out what the agent, a link or the simple shell proposes. The person sees it filled in and
 * decides there. Nothing for a tool that has no panel.
 */
export function openProposal(
  action: AgentAction,
  portfolio: Portfolio | undefined,
  account: WalletAccount,
): Arrival | undefined {
  for (const { tools = {} } of ROOMS) {
    const tool = Object.hasOwn(tools, action.tool) ? tools[action.tool] : undefined
    const destination = tool?.(action, portfolio?.rows ?? [], account)
    if (destination && hasPanel(destination.view)) return { ...destination, tab: 'wallet' }
  }
  return undefined
}
