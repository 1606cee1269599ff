import type { PortfolioRow } from './portfolio.ts'
import { tokenTrust } from './tokenTrust.ts'

const WORTH_A_LOOK_USD = 0.5

/** No copy and no dust that strangers sent, but whatever was bought here. */
export function isOffered({ token, acquired, usd }: PortfolioRow): boolean {
  const trust = tokenTrust(token)
  return trust === 'known' || acquired || (trust === 'stranger' && (usd ?? 0) >= WORTH_A_LOOK_USD)
}
