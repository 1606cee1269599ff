import type { AgentAction } from '#core/agent/agentAction.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

import type { OrderSubject, RuleKind, RuleSource } from './rules/core/orderRule.ts'

/** Figures are texts as the agent wrote them. */
export interface OrderPrefill extends Partial<Record<Figure, string | undefined>> {
  source?: RuleSource
  subject?: OrderSubject
  /** The price of one in dollars now. */
  current?: number
  kind?: RuleKind
  side?: 'buy' | 'sell'
  /** What a buy spends. */
  pay?: string | undefined
  intervalMs?: number
}

type Figure = 'trigger' | 'stopLoss' | 'takeProfit' | 'trailPct' | 'runs' | 'amount' | 'fraction'

/** A stop for a holding, at the price of now. */
export const prefillForRow = (row: PortfolioRow): OrderPrefill => ({ ...subjectOfRow(row), kind: 'stop' })

export function subjectOfRow({ chainId, token, usd, ui, priceStaleSince }: PortfolioRow): {
  subject: OrderSubject
  current?: number
} {
  const { address, symbol, decimals } = token
  return {
    subject: { venue: 'spot', chainId, token: address, symbol, decimals },
    ...(usd && ui && !priceStaleSince && { current: usd / ui }),
  }
}

/** `holding` is the one that the action names, if it is held. */
export function prefillFromAction(action: AgentAction, holding: PortfolioRow | undefined): OrderPrefill {
  const { tool, pay, amount, fraction } = action
  return {
    source: 'agent',
    ...(holding && subjectOfRow(holding)),
    pay,
    ...(tool === 'protect_position' ? protection(action) : anyRule(action)),
    amount,
    fraction,
  }
}

function protection({ stop, take_profit: takeProfit, trailing }: AgentAction): OrderPrefill {
  if (stop && takeProfit) return { kind: 'oco', stopLoss: stop, takeProfit }
  if (trailing) return { kind: 'trailing', trailPct: trailing }
  if (stop) return { kind: 'stop', trigger: stop }
  return takeProfit ? { kind: 'take_profit', trigger: takeProfit } : {}
}

const KINDS = new Map<string, RuleKind>([
  ['stop', 'stop'],
  ['take_profit', 'take_profit'],
  ['tp', 'take_profit'],
  ['trailing', 'trailing'],
  ['limit', 'limit'],
  ['dca', 'dca'],
  ['oco', 'oco'],
  ['bracket', 'oco'],
])
const UNIT_MS: Readonly<Record<string, number>> = { m: 60_000, h: 3_600_000, d: 86_400_000, w: 604_800_000 }

function anyRule(action: AgentAction): OrderPrefill {
  const { kind = '', target, trailing, stop, take_profit: takeProfit, side, runs, interval = '' } = action
  const [, count, unit = ''] = /^(\d+)\s*([mhdw])/.exec(interval.trim().toLowerCase()) ?? []
  const unitMs = UNIT_MS[unit]
  const meant = KINDS.get(kind.toLowerCase()) ?? protection(action).kind ?? 'stop'
  return {
    kind: meant,
    trigger: target ?? (meant === 'take_profit' ? takeProfit : stop),
    trailPct: trailing,
    stopLoss: stop,
    takeProfit,
    runs,
    ...((side === 'buy' || side === 'sell') && { side }),
    ...(unitMs && { intervalMs: Number(count) * unitMs }),
  }
}
