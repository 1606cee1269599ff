import { assertNearDecimals } from '#chains/near/nearTokenMeta.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { addressOf } from '#intents/core/addressOf.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import { previewWithFee } from '#intents/depositFee.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import type { IntentTrade } from '#intents/openOrder.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { above } from '#near/core/yocto.ts'
import type { NearRouteQuote } from '#near/swap/core/nearSwapRoute.ts'
import { quoteNearRoute } from '#near/swap/engine/quoteNearSwap.ts'
import { walletPayer } from '#send/walletPayer.ts'

import { NEAR_FEE_RESERVE } from './core/buyMath.ts'
import type { RowSource } from './core/payOptions.ts'
import { readNearFunds } from './readNearFunds.ts'

export interface BuyTarget {
  readonly tokenId: string
  readonly symbol: string
  readonly decimals: number
}

export interface IntentsBuyWish {
  readonly target: BuyTarget
  readonly source: RowSource
  /** Native NEAR, as the catalogue lists it. */
  readonly nearAsset: IntentToken
  readonly amountRaw: bigint
  readonly slippageBps: number
}

export interface IntentsBuyQuote extends IntentsBuyWish {
  readonly trade: IntentTrade
  readonly intents: IntentQuote
  /** The delivery is split between these two. */
  readonly reserveYocto: bigint
  readonly buyNear: bigint
  /** The swap of `buyNear` for the token, which carries no wallet fee. None without a route. */
  readonly token: NearRouteQuote | undefined
}

/** Reserves nothing. */
export async function quoteIntentsBuy(
  account: WalletAccount,
  wish: IntentsBuyWish,
): Promise<IntentsBuyQuote> {
  const { target, source, nearAsset, amountRaw, slippageBps } = wish
  const trade = {
    origin: source.token,
    destination: nearAsset,
    amountRaw,
    refundTo: addressOf(account, source.token.kind),
    recipient: account.nearAddress,
  }
  const [intents, { spendable }] = await Promise.all([
    previewWithFee(trade, account, walletPayer(source)?.feeOf),
    readNearFunds(account.nearAddress),
    assertNearDecimals({ ...target, contractId: target.tokenId }),
  ])
  const reserveYocto = above(NEAR_FEE_RESERVE, spendable)
  const buyNear = above(intents.amountOut, reserveYocto)
  const swap = { tokenIn: WRAP_NEAR, tokenOut: target.tokenId, amountIn: buyNear, slippageBps }
  return {
    ...wish,
    trade,
    intents,
    reserveYocto,
    buyNear,
    token: buyNear > 0n ? await quoteNearRoute(swap) : undefined,
  }
}
