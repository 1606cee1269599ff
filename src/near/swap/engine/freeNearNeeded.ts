import { getNearReservePrice } from '#chains/near/getNearReservePrice.ts'
import { feeOf } from '#core/chains/fees.ts'
import { nearUpfrontYocto } from '#core/chains/near/nearCosts.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { MILLI_NEAR } from '#near/core/yocto.ts'
import { type NearSwapRoute, swapGasOf } from '#near/swap/core/nearSwapRoute.ts'

import { type NearSwapOrder, wrapAmountOf } from './nearSwapOrder.ts'
import { registrationDepositFor } from './registration.ts'

const NEAR_SWAP_MARGIN = 5n * MILLI_NEAR

/** The free NEAR that a swap must find, in yocto. `hold` is the part that NEAR takes up front and mostly refunds. */
export async function freeNearNeeded(
  accountId: string,
  order: NearSwapOrder,
  fetch?: Fetch,
): Promise<{ total: bigint; hold: bigint }> {
  const { route, fee, toNative } = order
  const wrap = wrapAmountOf(order)
  const [hold, registration, wrapRegistration] = await Promise.all([
    swapHold(route, fetch),
    registrationDepositFor(accountId, route.tokenOut, fetch),
    wrap > 0n ? registrationDepositFor(accountId, WRAP_NEAR, fetch) : 0n,
  ])
  const feeYocto = fee?.token === 'native' && !toNative ? feeOf(fee.basisRaw) : 0n
  return { total: registration + wrapRegistration + wrap + feeYocto + hold + NEAR_SWAP_MARGIN, hold }
}

/** The steps run one after another, and none prepays as much gas as the swap itself. */
export async function swapHold(route: NearSwapRoute, fetch?: Fetch): Promise<bigint> {
  return nearUpfrontYocto(swapGasOf(route), 1n, await getNearReservePrice(fetch))
}
