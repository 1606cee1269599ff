// Which screen carries out what the agent, a link or the simple shell proposes. The person sees everything filled in and
// decides there. A feature adds the row of its tool.

import type { AgentAction } from '#core/agent/agentAction.ts'
import { classifyAddress } from '#core/chains/addressClass.ts'
import { chainById } from '#core/chains/chains.ts'
import { nameKind } from '#chains/names/nameKind.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import type { Opened, PanelPrefill } from './mainState.ts'

type Tool = (action: AgentAction, rows: readonly PortfolioRow[]) => Pick<Opened, 'view' | 'handed'>

const TOOLS: Readonly<Record<string, Tool | undefined>> = {
  send: ({ to, token, amount }, rows) => {
    const row = holdingToSend(rows, token ?? '', to?.trim() ?? '')
    return { view: 'send', handed: { ...(row && { row }), prefill: given({ to: to?.trim(), amount }) } }
  },
  receive: () => ({ view: 'receive' }),
}

/** Nothing for a tool that has no screen. */
export function openProposal(action: AgentAction, portfolio: Portfolio | undefined): Opened | undefined {
  const tool = Object.hasOwn(TOOLS, action.tool) ? TOOLS[action.tool] : undefined
  return tool && { is: 'opened', tab: 'wallet', ...tool(action, portfolio?.rows ?? []) }
}

/** A coin on the recipient's kind of network goes before the same coin elsewhere. */
function holdingToSend(rows: readonly PortfolioRow[], symbol: string, to: string): PortfolioRow | undefined {
  const kind = networkKindOf(to)
  const held = rows.filter(
    ({ token, ui }) => ui > 0 && token.symbol.toLowerCase() === symbol.trim().toLowerCase(),
  )
  return held.find(({ chainId }) => !kind || chainById(chainId)?.kind === kind) ?? held[0]
}

function networkKindOf(to: string): 'evm' | 'solana' | undefined {
  const name = nameKind(to)
  if (name) return name === 'ens' ? 'evm' : 'solana'
  const kind = classifyAddress(to)
  return kind === 'evm' || kind === 'solana' ? kind : undefined
}

/** The fields that have a value. */
function given(fields: { [Field in keyof PanelPrefill]: PanelPrefill[Field] | undefined }): PanelPrefill {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
}
