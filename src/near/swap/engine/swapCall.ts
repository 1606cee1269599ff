import { near } from '#config/deployment/near.ts'
import { functionCall } from '#core/chains/near/nearActions.ts'
import type { NearAction } from '#core/chains/near/nearTransaction.ts'
import { type DclLeg, type NearSwapRoute, swapGasOf } from '#near/swap/core/nearSwapRoute.ts'

import { checkDclPath } from './checkDclPath.ts'

/** The call on the input token that hands it to the exchange. Throws for a DCL path that doesn't fit its route. */
export function swapCall(route: NearSwapRoute): NearAction {
  const args = {
    receiver_id: route.dcl ? near.dclExchange : near.rheaExchange,
    amount: String(route.amountIn),
    msg: JSON.stringify(route.dcl ? dclSwapMessage(route, route.dcl) : rheaSwapMessage(route)),
  }
  return functionCall('ft_transfer_call', args, swapGasOf(route), 1n)
}

function rheaSwapMessage({ hops }: NearSwapRoute): object {
  const actions = hops.map(({ pool_id, token_in, token_out, amount_in, min_amount_out }) => ({
    pool_id: Number(pool_id),
    token_in,
    token_out,
    // Without an amount, a hop takes what the one before it gave.
    ...(amount_in !== '0' && { amount_in }),
    min_amount_out,
  }))
  return { force: 0, actions }
}

function dclSwapMessage({ tokenIn, tokenOut }: NearSwapRoute, { poolIds, minOutGross }: DclLeg): object {
  checkDclPath(poolIds, tokenIn, tokenOut)
  return {
    Swap: {
      pool_ids: poolIds,
      output_token: tokenOut,
      min_output_amount: String(minOutGross),
      skip_unwrap_near: true,
    },
  }
}
