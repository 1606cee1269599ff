import { hostHas } from '#config/deployment/backend.ts'
import { isKnown } from '#lib/format/englishNumber.ts'

import type { AgentContext } from './agentContext.ts'
import { figure, signedPercent } from './figures.ts'
import { sanitizeUntrusted } from './framing.ts'
import { type HoldingLine, UNVERIFIED_NOTE, holdingLines, totalText } from './holdingLines.ts'
import { type AgentPermissions, enabledAgentTools } from './permissions.ts'

export interface WalletStateOptions extends Pick<AgentContext, 'holdings' | 'hidden'> {
  readonly now?: number
  /** Lines of ours, such as whether autopilot is on. */
  readonly facts?: readonly string[] | undefined
  /** How many holdings are listed. */
  readonly max?: number
}

/** What fills the manual's user-context slot. */
export function walletStateBlock(
  portfolio: AgentContext['portfolio'],
  homeBase: string,
  permissions: AgentPermissions,
  { now = Date.now(), facts = [], holdings, hidden, max }: WalletStateOptions = {},
): string {
  const { maxTradeUsd, disabledTools, privacyEnabled, webResearch } = permissions
  const suggestion = hostHas('/websearch')
    ? '; suggest enabling web research for current-events questions'
    : ''
  return [
    `Today is ${new Date(now).toISOString().slice(0, 10)} (UTC). Your training data is older than this; for anything current, use a tool.`,
    ...facts,
    walletStateSummary(holdingLines({ portfolio, holdings, hidden }), homeBase, max),
    '',
    'PERMISSIONS:',
    `- Max proposable trade size: ${maxTradeUsd === null ? 'no cap set' : `$${figure(maxTradeUsd, 3)}`}.`,
    `- Enabled tools: ${enabledAgentTools(permissions).join(', ')}.`,
    disabledTools.length > 0
      ? `- DISABLED tools (never propose these): ${disabledTools.join(', ')}.`
      : '- No tools disabled.',
    `- Privacy conversions (XMR/ZEC): ${privacyEnabled ? 'allowed' : 'NOT allowed — do not propose privacy_convert'}.`,
    `- Web research: ${webResearch ? 'allowed (user opted in)' : `NOT enabled — answer from wallet data and your knowledge${suggestion}`}.`,
  ].join('\n')
}

function walletStateSummary(lines: readonly HoldingLine[], homeBase: string, max = 15): string {
  if (lines.length === 0) return 'The wallet is empty or still loading.'
  return [
    `Total ≈ ${totalText(lines, (usd) => `$${figure(usd, 2)}`)}. Home base: ${homeBase}.`,
    'Holdings:',
    ...lines.slice(0, max).map(summaryLine),
    ...(lines.length > max
      ? [`(+${lines.length - max} smaller holdings — the portfolio tool lists them all.)`]
      : []),
  ].join('\n')
}

function summaryLine({ amount, symbol, usd, change24h, chain, stale, unverified }: HoldingLine): string {
  const change = isKnown(change24h) ? `, ${signedPercent(change24h)} 24h` : ''
  return [
    `- ${figure(amount, 4)} ${sanitizeUntrusted(symbol, 20)}`,
    usd === null ? '' : ` ($${figure(usd, 2)}${change})`,
    ` on ${sanitizeUntrusted(chain, 24)}`,
    stale ? ' (last known — that chain did not answer; do not act on this amount)' : '',
    unverified ? UNVERIFIED_NOTE : '',
  ].join('')
}
