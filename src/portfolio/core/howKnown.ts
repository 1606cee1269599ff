import type { Portfolio } from './portfolio.ts'

/** Whether an empty list of holdings on these networks means that there are none. */
export function howKnown(
  portfolio: Portfolio | undefined,
  chainIds: Iterable<string>,
): 'reading' | 'unread' | 'known' {
  const wanted = new Set(chainIds)
  if (!portfolio || portfolio.pendingChains?.some((id) => wanted.has(id))) return 'reading'
  return portfolio.chainErrors.some(({ chainId }) => wanted.has(chainId)) ? 'unread' : 'known'
}
