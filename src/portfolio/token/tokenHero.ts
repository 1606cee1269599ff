import { captureFlip } from '#app/ui/motion/flip.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

/** The coin that moves from its row in the list to the head of its page. */
export const HERO = 'token-hero'

export const heroId = ({ chainId, token }: PortfolioRow): string => `${chainId}:${token.address}`

/** Called before the page opens. */
export function leaveHero(row: PortfolioRow): void {
  captureFlip(HERO, `[data-flip-id="${CSS.escape(heroId(row))}"]`)
}
