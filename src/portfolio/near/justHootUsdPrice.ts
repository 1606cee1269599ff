import { nearTokenMeta } from '#chains/near/nearTokenMeta.ts'
import { PIPS } from '#core/chains/near/dclPoolId.ts'
import { justHootVersion } from '#core/chains/near/justHootVersion.ts'
import { NEAR_USDC, NEAR_USDT, WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { dclQuote } from './dclQuote.ts'
import { getJustHootMarket } from './getJustHootMarket.ts'

/** The price in the token's own pool, before the pool's fee and the token's tax. Follows one more JustHoot pool at most. */
export async function justHootUsdPrice(
  tokenId: string,
  nearUsd: number | undefined,
  fetch?: Fetch,
  depth = 0,
): Promise<number | undefined> {
  const { poolId, quoteToken, poolFeePips } = await getJustHootMarket(tokenId, fetch)
  const [token, quote] = await Promise.all([nearTokenMeta(tokenId, fetch), nearTokenMeta(quoteToken, fetch)])
  const paid = await dclQuote([poolId], tokenId, quoteToken, 10n ** BigInt(token.decimals), fetch)
  if (paid === 0n) return undefined
  const quoteUsd =
    depth === 0 && justHootVersion(quoteToken)
      ? await justHootUsdPrice(quoteToken, nearUsd, fetch, 1)
      : { [WRAP_NEAR]: nearUsd, [NEAR_USDC]: 1, [NEAR_USDT]: 1 }[quoteToken]
  if (quoteUsd === undefined || !Number.isFinite(quoteUsd)) return undefined
  return (displayNumber(paid, quote.decimals) / (1 - poolFeePips / PIPS)) * quoteUsd
}
