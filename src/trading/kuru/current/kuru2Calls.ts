// The venue's transactions as plain calls, for the wallet's own key and for a vault's batch alike.
import { encodeFunctionData } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'
import { KURU2_ACCOUNT_ABI, KURU2_MARKET_ABI } from '#portfolio/kuru/core/kuru2Abi.ts'
import { KURU2_ACCOUNT_CORE, KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'

/**
 * The native coin travels as the transaction's value, equal to `amount`. For any other token the
 * value is 0. The token is compared as an exact string.
 */
export function kuru2DepositCall(owner: Hex, token: Hex, amount: bigint) {
  const data = encodeFunctionData({
    abi: KURU2_ACCOUNT_ABI,
    functionName: 'deposit',
    args: [owner, token, amount],
  })
  return { to: KURU2_ACCOUNT_CORE, data, value: token === KURU2_NATIVE ? amount : 0n }
}

export function kuru2WithdrawCall(rootId: bigint, token: Hex, amount: bigint, recipient: Hex) {
  // Root ids are 40 bits wide, so `Number` keeps them exact.
  const args = [Number(rootId), token, amount, recipient] as const
  return {
    to: KURU2_ACCOUNT_CORE,
    data: encodeFunctionData({ abi: KURU2_ACCOUNT_ABI, functionName: 'withdraw', args }),
  }
}

/** `price` and `size` are in book units. */
export function kuru2OrderCall(
  market: Hex,
  rootId: bigint,
  { isBuy, price, size, postOnly }: { isBuy: boolean; price: bigint; size: bigint; postOnly: boolean },
) {
  // The price fits in 32 bits and may become a number, while the size can take up to 96 bits and
  // must stay a bigint.
  const order = {
    side: isBuy ? 0 : 1,
    quantity: size,
    price: Number(price),
    tif: 0,
    executionInstruction: postOnly ? 1 : 0,
    minSizeAfterBlock: 0,
  }
  // `batch` takes orders to place and then slots to cancel. Here the second list is empty; a
  // cancel by slot leaves the first one empty instead.
  const args = [Number(rootId), [order], []] as const
  return { to: market, data: encodeFunctionData({ abi: KURU2_MARKET_ABI, functionName: 'batch', args }) }
}

/**
 * Either all orders of the account in this market or just the given slots. An empty list would
 * still encode a valid call that cancels nothing, so `cancelKuru2` stops before that.
 */
export function kuru2CancelCall(market: Hex, rootId: bigint, slots: readonly number[] | 'all') {
  const abi = KURU2_MARKET_ABI
  const data =
    slots === 'all'
      ? encodeFunctionData({ abi, functionName: 'cancelAllOrders', args: [Number(rootId)] })
      : encodeFunctionData({ abi, functionName: 'batch', args: [Number(rootId), [], slots] })
  return { to: market, data }
}
