/*
 * Picks the venue for one swap of a loop and turns its quote into a router step. `quoteSwapLeg`
 * asks the market, which is Pendle first for a `pt` and Kyberswap otherwise, at the same time as
 * the vault, and compares outputs. `swapStepFromQuote` then goes by the venue the quote carries,
 * with a minimum output that its caller sets.
 */
import type { EvmClient } from '#chains/evm/evmClient.ts'
import {
  aggregatorStep,
  pendleStep,
  type SwapStep,
  vaultDepositStep,
  vaultRedeemStep,
} from '#defi/lending/loops/core/calls/swapSteps.ts'
import type { LoopMarketRef } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { previewOf } from '#defi/lending/loops/markets/tokenReads.ts'
import { isUserError } from '#lib/UserError.ts'

import { quoteKyberswap } from './quoteKyberswap.ts'
import { quotePendle } from './quotePendle.ts'
import { legQuote, type LoopIo, type SwapLegQuote, type SwapLegRequest } from './swapLeg.ts'

export interface LoopContext {
  readonly client: EvmClient
  readonly io: LoopIo
  /** The post-quantum account holds the loop, and pays its own fees. */
  readonly isPq?: boolean
}

/** The entry buys the collateral with the debt token; the exit sells it. */
type Side = 'entry' | 'exit'

/** The better of the aggregator's quote and, for a vault of the debt token, the vault's own. */
export async function quoteSwapLeg(
  { client, io }: LoopContext,
  {
    debtToken,
    collateralToken,
    router,
    pt,
  }: Pick<LoopMarketRef, 'debtToken' | 'collateralToken' | 'router' | 'pt'>,
  { collateralIs4626OfDebt }: { readonly collateralIs4626OfDebt: boolean },
  { side, ...terms }: { readonly side: Side } & Pick<SwapLegRequest, 'amountIn' | 'slippageBps' | 'deadline'>,
): Promise<SwapLegQuote> {
  const isEntry = side === 'entry'
  const [tokenIn, tokenOut] = isEntry ? [debtToken, collateralToken] : [collateralToken, debtToken]
  const request = { ...terms, tokenIn, tokenOut, router }
  // The collateral token is itself the vault: a deposit preview counts the shares the debt tokens
  // buy, a redeem preview the debt tokens the shares return.
  const askVault = async () => {
    if (!collateralIs4626OfDebt) return undefined
    const amountOut = await previewOf(
      client,
      collateralToken,
      isEntry ? 'previewDeposit' : 'previewRedeem',
      terms.amountIn,
    )
    return amountOut > 0n ? legQuote(io, request, { venue: 'erc4626', amountOut, data: '0x' }) : undefined
  }
  // Kept as a promise because it is used twice: below with its error swallowed for the comparison,
  // and at the end as it is, so that without a vault quote the caller sees why the market failed.
  const traded = pt ? quotePendleFirst(io, request) : quoteKyberswap(io, request)
  const [market, vault] = await Promise.all([
    traded.catch(() => undefined),
    askVault().catch(() => undefined),
  ])
  // A tie goes to the vault: 100n against 100n takes it, 100n against 101n doesn't. A failed
  // market counts as 0n.
  return vault && vault.amountOut >= (market?.amountOut ?? 0n) ? vault : traded
}

const quotePendleFirst = (io: LoopIo, request: SwapLegRequest) =>
  quotePendle(io, request).catch((error: unknown) => {
    // An outage is passed on, so Kyberswap isn't taken for the better price merely because Pendle
    // was down.
    if (!isUserError(error, 'no-route')) throw error
    return quoteKyberswap(io, request)
  })

export function swapStepFromQuote(
  { venue, amountIn, data }: SwapLegQuote,
  minOut: bigint,
  side: Side,
): SwapStep {
  // The vault steps take no calldata, and the deposit no input amount either.
  if (venue !== 'erc4626') return (venue === 'kyber' ? aggregatorStep : pendleStep)(amountIn, minOut, data)
  return side === 'entry' ? vaultDepositStep(minOut) : vaultRedeemStep(minOut, amountIn)
}
