import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { tokenTrust } from '#portfolio/core/tokenTrust.ts'
import type { MajorTokens } from '#portfolio/market/majorTokens.ts'

/** Whoever types dollars pays by a price, so one wrong answer must not become a hundred times the payment. */
const MOST = 2

export const isFarFrom = (price: number, expected: number): boolean =>
  price > expected * MOST || price < expected / MOST

/** Leaves out a large coin whose price has more than doubled or halved since the last load: its pools are asked instead. */
export function withoutJumps(majors: MajorTokens, previous: Portfolio | undefined): MajorTokens {
  const jumped = (previous?.rows ?? []).flatMap(({ token, usd, ui }) => {
    const symbol = token.symbol.toUpperCase()
    const told = majors.get(symbol)?.price
    const isJump = usd && told !== undefined && isFarFrom(told, usd / ui)
    return isJump && tokenTrust(token) === 'known' ? symbol : []
  })
  return jumped.length > 0 ? new Map([...majors].filter(([symbol]) => !jumped.includes(symbol))) : majors
}
