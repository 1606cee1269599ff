import { UserError } from '#lib/UserError.ts'
import type { NearRouteRequest } from '#near/swap/core/nearSwapRoute.ts'

import { engineT as t } from './texts.ts'

export { lessBps as minOutAfterSlippage } from '#lib/amounts/bps.ts'

export function checkRequest({ tokenIn, tokenOut, slippageBps }: NearRouteRequest): void {
  if (tokenIn === tokenOut) throw new UserError(t('sameToken'))
  if (!Number.isInteger(slippageBps) || slippageBps <= 0 || slippageBps >= 5000)
    throw new UserError(t('slippageRange'))
}
