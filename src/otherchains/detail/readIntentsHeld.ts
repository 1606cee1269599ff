import { getIntentsNep141Holdings } from '#chains/near/nearTokenDiscovery.ts'
import { nearTokenMeta } from '#chains/near/nearTokenMeta.ts'
import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import { isBuiltInNearToken } from '#core/chains/near/nearTokens.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { getJustHootMarket } from '#portfolio/near/getJustHootMarket.ts'
import { getRememberedNearTokens } from '#portfolio/near/rememberedNearTokens.ts'

export interface HeldToken {
  readonly tokenId: string
  readonly raw: bigint
  readonly symbol: string
  readonly decimals: number | undefined
  /** Built in, or added by the person. */
  readonly verified: boolean
  /** In pips: what the token takes when it is moved out. */
  readonly taxOut: number
}

export async function readIntentsHeld(accountId: string, fetch?: Fetch): Promise<HeldToken[]> {
  const added = getRememberedNearTokens(accountId)
  const holdings = await getIntentsNep141Holdings(accountId, fetch)
  return Promise.all(
    holdings.map(async ({ tokenId, raw }) => {
      const [meta, market] = await Promise.all([
        nearTokenMeta(tokenId, fetch).catch(() => undefined),
        isJustHootToken(tokenId) ? getJustHootMarket(tokenId, fetch).catch(() => undefined) : undefined,
      ])
      return {
        tokenId,
        raw,
        symbol: meta?.symbol ?? tokenId.slice(0, 10),
        decimals: meta?.decimals,
        verified: isBuiltInNearToken(tokenId) || added.includes(tokenId),
        taxOut: market?.taxOnEveryTransfer ? market.taxPips : 0,
      }
    }),
  )
}
