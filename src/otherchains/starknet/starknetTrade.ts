/*
 * Turns a typed amount into a Starknet swap that is ready to execute, in two steps. The quote step
 * checks the tokens and the balance before asking AVNU for a price; the prepare step takes that
 * result and has the calls built for the same taker. Both need the same payer, since the taker's
 * address is derived from it in the first step and reused in the second.
 */
import { assertDecimals } from '#chains/agreedDecimals.ts'
import {
  prepareStarknetCalls,
  starknetAccountOf,
  type StarknetCallPlan,
  type StarknetPayer,
} from '#chains/starknet/prepareStarknetCalls.ts'
import { getStarknetTokenBalance, starknetDecimals } from '#chains/starknet/starknetReads.ts'
import { starknetT as t } from '#chains/starknet/texts.ts'
import { typedAmount } from '#chains/typedAmount.ts'
import { isStrk, type StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { UserError } from '#lib/UserError.ts'
import { avnuBuild, avnuQuote, type StarknetQuote } from '#swap/starknet/avnu.ts'
import { avnuMinimumOut } from '#swap/starknet/checkAvnuCalls.ts'

export interface StarknetTradeQuote {
  readonly quote: StarknetQuote
  readonly sell: StarknetToken
  readonly buy: StarknetToken
  readonly taker: string
  readonly quotedAtMs: number
}

export interface PreparedStarknetTrade extends StarknetCallPlan {
  readonly swap: StarknetTradeQuote
  readonly slippageBps: number
  /** As the calls have it. */
  readonly minOutRaw: bigint
}

export async function quoteStarknetTrade(
  payer: StarknetPayer,
  sell: StarknetToken,
  buy: StarknetToken,
  amountText: string,
): Promise<StarknetTradeQuote> {
  const { address: taker } = await starknetAccountOf(payer)
  // This must pass before the amount is parsed: wrong decimals would scale the raw amount by a
  // power of ten. With 18 decimals, "80" becomes 80 * 10^18.
  await Promise.all([sell, buy].map((token) => assertDecimals(token, starknetDecimals(token, payer.fetch))))
  const sellAmount = typedAmount(amountText, sell.decimals)
  if (sellAmount === 0n) throw new UserError(t('err.amount'))
  if (sellAmount > (await getStarknetTokenBalance(sell.address, taker, payer.fetch)))
    throw new UserError(t('err.notEnough', { symbol: sell.symbol }))
  const request = { sellToken: sell.address, buyToken: buy.address, sellAmount, taker }
  // Taken before the request, so the time spent waiting for AVNU counts towards the quote's age.
  const quotedAtMs = Date.now()
  return { quote: await avnuQuote(request, payer.fetch), sell, buy, taker, quotedAtMs }
}

/** Has AVNU build the calls, checks them against the quote and dry-runs them. Signs nothing. */
export async function prepareStarknetTrade(
  payer: StarknetPayer,
  swap: StarknetTradeQuote,
  slippageBps: number,
): Promise<PreparedStarknetTrade> {
  const { quote, sell, taker } = swap
  // AVNU takes the slippage as a fraction: 100 basis points become 0.01.
  const calls = await avnuBuild(quote, taker, slippageBps / 10_000, payer.fetch)
  // STRK that the swap itself spends is passed on, so that the plan can weigh it together with the
  // network fee; selling another token spends none.
  const plan = await prepareStarknetCalls(payer, calls, isStrk(sell.address) ? quote.sellAmount : 0n)
  return { ...plan, swap, slippageBps, minOutRaw: avnuMinimumOut(calls) ?? 0n }
}
