import { chainById } from '#core/chains/chains.ts'
import type { GroupedPortfolio } from '#portfolio/core/groupPortfolio.ts'
import { familyOf } from '#send/steps/threeStepSend.ts'
import type { Way } from '#simple/way.ts'

/** The three steps pay in dollars. Who has only other coins for somebody chooses one on the send screen. */
export function sendWay(
  { cash, crypto, earning, memes }: GroupedPortfolio,
  person?: { who: string; label: string },
): Way {
  const canPay = cash.some(({ rows }) => rows.length > 0)
  const others = [...crypto, ...earning, ...memes].flatMap(({ rows }) => rows)
  const hasCoins = others.some(({ chainId }) => !person || familyOf(person.who) === chainById(chainId)?.kind)
  if (canPay || !hasCoins) return { to: 'sheet', sheet: { k: 'send', ...person } }
  return { to: 'proposal', action: { tool: 'send', to: person?.who } }
}
