import type { AgentContext } from '#agent/prompt/agentContext.ts'
import { dollars, figure, signedPercent } from '#agent/prompt/figures.ts'
import { dataBlock, sanitizeUntrusted } from '#agent/prompt/framing.ts'
import {
  type HoldingLine,
  UNVERIFIED_NOTE,
  holdingLines,
  totalText,
  totalUsd,
} from '#agent/prompt/holdingLines.ts'
import { isKnown } from '#lib/format/englishNumber.ts'

import type { Lookup } from './lookup.ts'

const LISTED = 40

export const lookUp: Lookup = ({ filter }, context) =>
  dataBlock('wallet holdings', portfolioToolText(context, filter))

export function portfolioToolText(context: AgentContext, filter = ''): string {
  const { portfolio, homeBase } = context
  const all = holdingLines(context)
  if (all.length === 0)
    return portfolio ? 'The wallet holds nothing yet.' : 'Balances are still loading — ask again in a moment.'

  const wanted = filter.trim().toLowerCase()
  const lines = all.filter(
    ({ symbol, chain }) => symbol.toLowerCase() === wanted || chain.toLowerCase().includes(wanted),
  )
  if (lines.length === 0) {
    const held = all.map(
      ({ symbol, unverified }) => sanitizeUntrusted(symbol, 20) + (unverified ? ' (unverified airdrop)' : ''),
    )
    return `Nothing held matches "${sanitizeUntrusted(wanted, 40)}". Held: ${[...new Set(held)].slice(0, 20).join(', ')}.`
  }
  return [
    `${wanted ? `Holdings matching "${wanted}"` : 'All holdings'}: ${lines.length} assets, priced at ${totalText(lines, dollars)}. Home base: ${homeBase}.`,
    ...lines.slice(0, LISTED).map(holdingText),
    lines.length > LISTED && `…and ${lines.length - LISTED} smaller ones.`,
    biggestMove(lines),
    dust(lines),
  ]
    .filter(Boolean)
    .join('\n')
}

function holdingText({ amount, symbol, chain, usd, change24h, stale, unverified }: HoldingLine): string {
  const places = amount >= 1000 ? 0 : amount >= 1 ? 4 : 6
  return [
    `- ${amount < 0.0001 ? '<0.0001' : figure(amount, places)} ${sanitizeUntrusted(symbol, 20)}`,
    ` on ${sanitizeUntrusted(chain, 24)} — ${usd === null ? 'no price' : dollars(usd)}`,
    isKnown(change24h) ? ` ${signedPercent(change24h)} 24h` : '',
    stale ? ' (last known: that chain did not answer just now; do not act on this amount)' : '',
    unverified ? UNVERIFIED_NOTE : '',
  ].join('')
}

function biggestMove(lines: readonly HoldingLine[]): string {
  const [top] = lines
    .flatMap(({ symbol, usd, change24h }) =>
      usd !== null && usd >= 1 && isKnown(change24h)
        ? [{ symbol, change24h, moved: Math.abs((change24h / 100) * usd) }]
        : [],
    )
    .sort((a, b) => b.moved - a.moved)
  if (!top) return ''
  return `Biggest dollar move in 24h: ${sanitizeUntrusted(top.symbol, 20)} (${signedPercent(top.change24h)}, ≈ ${dollars(top.moved)}).`
}

function dust(lines: readonly HoldingLine[]): string {
  const specks = lines.filter(({ usd }) => usd !== null && usd > 0 && usd < 1)
  if (specks.length === 0) return ''
  const symbols = specks.slice(0, 8).map(({ symbol }) => sanitizeUntrusted(symbol, 12))
  return `Dust (under $1 each): ${specks.length} assets worth ${dollars(totalUsd(specks))} — ${symbols.join(', ')}.`
}
