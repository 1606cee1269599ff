import { nearViewCall } from '#chains/near/nearViewCall.ts'
import { launchpads } from '#config/deployment/launchpads.ts'
import { near } from '#config/deployment/near.ts'
import { parseDclPoolId } from '#core/chains/near/dclPoolId.ts'
import { justHootVersion } from '#core/chains/near/justHootVersion.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { justHootT as t } from './texts.ts'

export const JUSTHOOT_MAX_TAX_PIPS = 50_000

export interface JustHootMarket {
  readonly tokenId: string
  readonly version: 1 | 2
  readonly poolId: string
  /** The pool's other token. */
  readonly quoteToken: string
  readonly poolFeePips: number
  readonly taxPips: number
  /** Version 1 taxes sends too; version 2 only buys and sells. */
  readonly taxOnEveryTransfer: boolean
}

/** Throws a sentence for a token that the wallet must not trade. */
export async function getJustHootMarket(tokenId: string, fetch?: Fetch): Promise<JustHootMarket> {
  const version = justHootVersion(tokenId)
  if (!version) throw new UserError(t('notJustHoot', { token: tokenId }))
  const platform = launchpads.justHoot[`v${version}`]
  const [config, feeState] = await Promise.all([
    nearViewCall(tokenId, 'get_config', {}, fetch).then(asRecord),
    version === 2 &&
      nearViewCall(platform, 'get_token_fee_state', { token_id: tokenId }, fetch).then(asRecord),
  ])
  if (config['platform_id'] !== platform) throw new UserError(t('otherPlatform'))
  if (version === 1 && config['dcl_setup_failed'] === true) throw new UserError(t('setupFailed'))
  if ((config['dcl_exchange_id'] || near.dclExchange) !== near.dclExchange)
    throw new UserError(t('otherExchange'))

  const taxPips = Math.max(taxPipsOf(config), feeState ? taxPipsOf(feeState) : 0)
  const poolId = asText(feeState ? feeState['pool_id'] : config['dcl_pool_id'])
  const quoteToken = asText(feeState ? feeState['quote_token_id'] : config['dcl_quote_token_id'])
  const pool = parseDclPoolId(poolId)
  if (!pool || !quoteToken) throw new UserError(t('noPool'))
  if (![tokenId, quoteToken].every((token) => token === pool.tokenX || token === pool.tokenY))
    throw new UserError(t('otherPool'))
  return {
    tokenId,
    version,
    poolId,
    quoteToken,
    poolFeePips: pool.fee,
    taxPips,
    taxOnEveryTransfer: version === 1,
  }
}

function taxPipsOf({ transfer_fee_pips }: Record<string, unknown>): number {
  const pips = Number(transfer_fee_pips ?? 0)
  if (!Number.isInteger(pips) || pips < 0 || pips > JUSTHOOT_MAX_TAX_PIPS) throw new UserError(t('oddTax'))
  return pips
}
