import type { Portfolio } from './portfolio.ts'

export function howKnown(
  portfolio: Portfolio | undefined,
  chainIds: Iterable<string>,
): 'reading' | 'unread' | 'known' {
  const wanted = new Set(chainIds)
  if (!portfolio || portfolio.pendingChains?.some((id) => wanted.has(id))) return 'reading'
  return portfolio.chainErrors.some(({ chainId }) => wanted.has(chainId)) ? 'unread' : 'known'
}
