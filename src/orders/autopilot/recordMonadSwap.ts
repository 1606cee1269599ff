import type { SwapFacts } from '#orders/rules/core/ruleState.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import { addSwapRecord } from '#portfolio/activity/swapRecords.ts'

export async function recordMonadSwap(
  { from, to, amount, out }: SwapFacts,
  hash: string,
  explorer: string,
  ts = Date.now(),
): Promise<void> {
  // So that a sweep finds it, also when no explorer does.
  if (!to.curated) addAcquiredToken({ ...to, chainId: 'monad' })
  await addSwapRecord({
    ts,
    fromChainId: 'monad',
    toChainId: 'monad',
    inSymbol: from.symbol,
    outSymbol: to.symbol,
    inAmount: amount,
    outAmount: out,
    hash,
    explorer,
    failed: false,
  })
}
