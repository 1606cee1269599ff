import { nearViewCall } from '#chains/near/nearViewCall.ts'
import { near } from '#config/deployment/near.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

/** 0 when a pool doesn't quote. */
export async function dclQuote(
  poolIds: readonly string[],
  tokenIn: string,
  tokenOut: string,
  amountIn: bigint,
  fetch?: Fetch,
): Promise<bigint> {
  if (amountIn <= 0n || poolIds.length === 0) return 0n
  const args = {
    pool_ids: poolIds,
    input_token: tokenIn,
    output_token: tokenOut,
    input_amount: String(amountIn),
    tag: null,
  }
  return asUnits(asRecord(await nearViewCall(near.dclExchange, 'quote', args, fetch))['amount']) ?? 0n
}
