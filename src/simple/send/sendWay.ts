import type { GroupedPortfolio } from '#portfolio/core/groupPortfolio.ts'
import type { Way } from '#simple/way.ts'

/** The three steps pay in dollars. Who has only other coins chooses one on the send screen. */
export function sendWay(
  { cash, crypto, earning, memes }: GroupedPortfolio,
  person?: { who: string; label: string },
): Way {
  const canPay = cash.some(({ rows }) => rows.length > 0)
  const hasCoins = [...crypto, ...earning, ...memes].some(({ rows }) => rows.length > 0)
  if (canPay || !hasCoins) return { to: 'sheet', sheet: { k: 'send', ...person } }
  return { to: 'proposal', action: { tool: 'send', to: person?.who } }
}
