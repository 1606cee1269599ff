import { V4_CONTRACTS } from '#config/deployment/liquidity.ts'
import { HOLDING_CALLS } from '#guard/core/holdingCalls.ts'

import { routeRefusal } from './refusals.ts'
import type { EvmExecution } from './route.ts'

export interface RouteInput {
  /** "native" or the address of the token that the person chose to spend. */
  readonly inputToken?: string | undefined
  readonly inputAmountRaw?: bigint | undefined
}

const TRANSFER = '0xa9059cbb'
/** Where the amount of `transfer(address,uint256)` stands in the calldata's text. */
const AMOUNT = { from: 74, to: 138 }

/**
 * Refuses a route whose own call is a token function: aimed at any token that the account holds, it would need no
 * approval to drain it. Some bridges do take their deposit as a plain `transfer`, so that passes for the input.
 */
export function tokenCallRefusal(
  { tx, feeTransfer }: EvmExecution,
  { inputToken, inputAmountRaw = 0n }: RouteInput,
): string | undefined {
  const selector = tx.data.slice(0, 10).toLowerCase()
  // The position manager also takes batches, so any call to it counts.
  const isPositions = tx.to.toLowerCase() === V4_CONTRACTS.positionManager.toLowerCase()
  const name = HOLDING_CALLS.get(selector)?.name ?? (isPositions ? 'position' : undefined)
  if (name) return routeRefusal('tokenCall', { name })
  if (selector !== TRANSFER) return undefined

  if (tx.to.toLowerCase() !== inputToken?.toLowerCase()) {
    return routeRefusal('otherToken')
  }
  const word = tx.data.slice(AMOUNT.from, AMOUNT.to)
  const limit = inputAmountRaw - (feeTransfer?.side === 'input' ? feeTransfer.amount : 0n)
  // Old token contracts read missing calldata as zeros, which shifts a short amount upwards.
  if (!/^[0-9a-f]{64}$/i.test(word) || BigInt(`0x${word}`) > limit) {
    return routeRefusal('transfersMore')
  }
  return undefined
}
