import type { SwapFacts } from '#orders/rules/core/ruleState.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import { addSwapRecord } from '#portfolio/activity/swapRecords.ts'
import { worthOf } from '#portfolio/activity/worthOf.ts'

export async function recordMonadSwap(
  { from, to, amount, out, usd }: SwapFacts,
  hash: string,
  explorer: string,
  { ts = Date.now(), vaultOf }: { ts?: number; vaultOf?: string | undefined },
): Promise<void> {
  // So that a sweep finds it, also when no explorer does.
  if (!to.curated) addAcquiredToken({ ...to, chainId: 'monad' })
  const gets = { network: 'monad', address: to.address, symbol: to.symbol, amount: out }
  const worth = worthOf({ network: 'monad', coin: from, amount, gets, usd: usd ?? null })
  await addSwapRecord({
    ts,
    fromChainId: 'monad',
    toChainId: 'monad',
    inSymbol: from.symbol,
    outSymbol: to.symbol,
    inAmount: amount,
    outAmount: out,
    ...(worth !== null && { usdValue: worth }),
    hash,
    explorer,
    failed: false,
    ...(vaultOf && { vaultOf: vaultOf.toLowerCase() }),
  })
}
