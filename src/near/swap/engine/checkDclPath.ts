import { parseDclPoolId } from '#core/chains/near/dclPoolId.ts'
import { UserError } from '#lib/UserError.ts'

import { engineT as t } from './texts.ts'

const DCL_MAX_POOLS = 3

/** Throws unless the pools lead from one token to the other. */
export function checkDclPath(poolIds: readonly string[], tokenIn: string, tokenOut: string): void {
  if (poolIds.length < 1 || poolIds.length > DCL_MAX_POOLS) throw new UserError(t('dcl.length'))
  if (new Set(poolIds).size < poolIds.length) throw new UserError(t('dcl.repeat'))
  let token = tokenIn
  for (const poolId of poolIds) {
    const pool = parseDclPoolId(poolId)
    if (!pool) throw new UserError(t('dcl.name'))
    if (token !== pool.tokenX && token !== pool.tokenY) throw new UserError(t('dcl.gap'))
    token = token === pool.tokenX ? pool.tokenY : pool.tokenX
  }
  if (token !== tokenOut) throw new UserError(t('dcl.end'))
}
