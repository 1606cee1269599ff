import { discoverNearTokensStrict } from '#chains/near/nearTokenDiscovery.ts'
import { getNearTokenHoldingsDetailed, type NearTokenBalance } from '#chains/near/nearTokenReads.ts'
import { nearViewCall } from '#chains/near/nearViewCall.ts'
import { NEAR_DECIMALS } from '#core/chains/near/nearCosts.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { times } from '#portfolio/core/times.ts'
import {
  discoverNearExtraTokensStrict,
  type NearExtraToken,
} from '#portfolio/near/discoverNearExtraTokens.ts'
import { getRememberedNearTokens } from '#portfolio/near/rememberedNearTokens.ts'

import { type DraftHolding, type HoldingSource, type SourceContext, tokenSource } from './holdingSource.ts'

const NEAR_PRICE_MS = 3000
const STAKED_RATE_MS = 3000

export function nearSources({ account: { nearAddress }, quotes, fetch }: SourceContext): HoldingSource[] {
  const readBuiltIn = async () => {
    const { held, failed } = await getNearTokenHoldingsDetailed(nearAddress, fetch)
    const rows = held.filter(({ raw }) => raw > 0n).map((token) => builtInRow(token, fetch))
    return {
      rows: await Promise.all(rows),
      failedRows: failed.map((id) => `near:${id}`),
      unreadBeside: failed.map(() => 'NEAR'),
    }
  }
  return [
    ...tokenSource('near-tokens', nearAddress, readBuiltIn, ['NEAR']),
    ...tokenSource('near-found', nearAddress, async () => {
      const found = await discoverNearTokensStrict(nearAddress, fetch)
      return { rows: found.map((token) => tokenRow(token, token.priceUsd)) }
    }),
    ...tokenSource('near-extra', nearAddress, async () => {
      const tracked = getRememberedNearTokens(nearAddress)
      const nearUsd = withTimeout(quotes, NEAR_PRICE_MS).then((known) => known?.prices.get('NEAR'))
      const failedRows: string[] = []
      const onUnread = (id: string) => failedRows.push(`near:${id}`)
      const found = await discoverNearExtraTokensStrict(nearAddress, { fetch, tracked, nearUsd, onUnread })
      return { rows: found.map(extraRow), failedRows }
    }),
  ]
}

function tokenRow(
  { symbol, name, amount, raw, contractId, decimals }: NearTokenBalance,
  priceUsd?: number,
): DraftHolding {
  const usd = times(amount, priceUsd ?? null)
  return { symbol, name: `${name} · NEAR`, amount, raw, usd, nearToken: { contractId, decimals } }
}

async function builtInRow(token: NearTokenBalance, fetch: Fetch | undefined): Promise<DraftHolding> {
  const { symbol } = token
  if (symbol !== 'wNEAR' && symbol !== 'stNEAR')
    return tokenRow(token, symbol === 'USDC' || symbol === 'USDT' ? 1 : undefined)
  const rate = symbol === 'stNEAR' ? ((await stakedRate(token.contractId, fetch)) ?? 1) : 1
  return { ...tokenRow(token), pricedAs: { ticker: 'NEAR', rate } }
}

/** NEAR for one stNEAR. Nothing when the pool doesn't say. */
export async function stakedRate(pool: string, fetch?: Fetch): Promise<number | undefined> {
  const state = await withTimeout(nearViewCall(pool, 'get_contract_state', {}, fetch), STAKED_RATE_MS)
  const yocto = asUnits(asRecord(state)['st_near_price'])
  return yocto ? displayNumber(yocto, NEAR_DECIMALS) : undefined
}

function extraRow(token: NearExtraToken): DraftHolding {
  if (token.tracked) return { ...tokenRow(token, token.priceUsd), ...(token.icon && { iconUrl: token.icon }) }
  return { ...tokenRow(token), name: `${token.name} · NEAR · not added`, nearUnverified: true }
}
