import type { Answer } from '#lib/answer.ts'

import type { PortfolioRow, PortfolioToken, Trap } from './core/portfolio.ts'

type Token = Pick<PortfolioToken, 'chainId' | 'address'>

/** What this page has heard. What was heard before stands in the rows of the last load. */
const heard = new Map<string, Trap>()

export const trapOf = (token: Token, last: PortfolioRow | undefined): Trap | undefined =>
  heard.get(keyOf(token)) ?? last?.trap

/** After silence the older answer stands: a total doesn't jump because somebody was silent. Says whether it is another one. */
export function noteTrap({ token, trap }: PortfolioRow, said: Answer): boolean {
  const last = heard.get(keyOf(token)) ?? trap
  const is = said === 'unknown' ? (last?.is ?? said) : said
  heard.set(keyOf(token), { is, askedAt: Date.now() })
  return (is === 'yes') !== (last?.is === 'yes')
}

const keyOf = ({ chainId, address }: Token) => `${chainId}:${address.toLowerCase()}`
