import type { AgentAction } from '#core/agent/agentAction.ts'
import { countedCoin } from '#core/agent/countedCoin.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { proposedAmount } from '#lib/amounts/proposedFigure.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { hasPanel, ROOMS } from './wiring/rooms.ts'
import type { Arrival } from './wiring/RoomWiring.ts'

/**
 * The panel that carries out what the agent, a link or the simple shell proposes. The person sees it filled in and
 * decides there. Nothing for a tool that has no panel.
 */
export function openProposal(
  proposed: AgentAction,
  portfolio: Portfolio | undefined,
  account: WalletAccount,
): Arrival | undefined {
  const action = withPlainAmount(proposed)
  for (const { tools = {} } of ROOMS) {
    const tool = Object.hasOwn(tools, action.tool) ? tools[action.tool] : undefined
    const destination = tool?.(action, portfolio?.rows ?? [], account)
    if (destination && hasPanel(destination.view)) return { ...destination, tab: 'wallet' }
  }
  return undefined
}

/** Panels take a plain number: an agent also writes "$1,000" or "5 USDC". */
function withPlainAmount(action: AgentAction): AgentAction {
  const { tool, amount } = action
  // A rule's form knows which of its two coins is meant.
  if (amount === undefined || tool === 'set_rule') return action
  return { ...action, amount: proposedAmount(amount, countedCoin(action)) }
}
