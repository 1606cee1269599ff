import type { AgentAction } from '#core/agent/agentAction.ts'
import { countedCoin } from '#core/agent/countedCoin.ts'
import { spendableAfterReserve } from '#core/chains/gasReserve.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { proposedAmount } from '#lib/amounts/proposedFigure.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { holdingNamed } from './wiring/holdingOf.ts'
import { hasPanel, ROOMS } from './wiring/rooms.ts'
import type { Arrival } from './wiring/RoomWiring.ts'

/**
 * The panel that carries out what the agent, a link or the simple shell proposes. The person decides there. Nothing for
 * a tool that has no panel.
 */
export function openProposal(
  proposed: AgentAction,
  portfolio: Portfolio | undefined,
  account: WalletAccount,
): Arrival | undefined {
  const rows = portfolio?.rows ?? []
  const action = withPlainAmount(proposed, rows)
  for (const { tools = {} } of ROOMS) {
    const tool = Object.hasOwn(tools, action.tool) ? tools[action.tool] : undefined
    const destination = tool?.(action, rows, account)
    if (destination && hasPanel(destination.view)) return destination
  }
  return undefined
}

/** What a person has of the coin leaves their account. */
const SPENDS_HOLDING = new Set(['swap', 'sell', 'send'])

/** Panels take a plain number: an agent also writes "$1,000", "5 USDC" or "all". */
function withPlainAmount(action: AgentAction, rows: readonly PortfolioRow[]): AgentAction {
  const { tool, amount, token, address = token, from, chain } = action
  // A rule's form knows which of its two coins is meant.
  if (amount === undefined || tool === 'set_rule') return action
  const held =
    SPENDS_HOLDING.has(tool) && /^(?:all|max)$/i.test(amount.trim())
      ? holdingNamed(rows, tool === 'swap' ? from : address, chain)
      : undefined
  const plain = held
    ? amountText(spendableAfterReserve(held), held.token.decimals)
    : proposedAmount(amount, countedCoin(action))
  return { ...action, amount: plain }
}
