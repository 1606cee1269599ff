import type { Failure } from '#lib/outcome.ts'
import type { NearSigner } from '#near/sendNearCall.ts'
import type { NearSwapRoute } from '#near/swap/core/nearSwapRoute.ts'

import type { NearFeePlan } from './quoteNearSwap.ts'

export interface NearSwapOrder {
  readonly route: NearSwapRoute
  readonly fromNative?: boolean
  readonly toNative?: boolean
  /** The part of the input that is still native NEAR, for a route from wNEAR. */
  readonly wrapFirst?: bigint
  readonly fee?: NearFeePlan
  /** Stores the swap's own hash. The swap is not broadcast if this rejects. */
  readonly beforeBroadcast?: (hash: string) => Promise<unknown>
}

export interface NearSwapDone {
  readonly is: 'done'
  readonly hash: string
  /** What is not as the person expects, such as a partial fill. */
  readonly note?: string | undefined
}

export type NearSwapOutcome = NearSwapDone | Failure<NearSwapDone>

export interface SwapRun {
  readonly signer: NearSigner
  readonly order: NearSwapOrder
  isRegistered: boolean
  isWrapped: boolean
  isSwapTried: boolean
  /** The account's balance of the output token, where what arrives has to be measured. */
  outputBefore?: bigint | undefined
}

export const wrapAmountOf = ({ route, fromNative, wrapFirst = 0n }: NearSwapOrder): bigint =>
  fromNative ? route.amountIn : wrapFirst
