import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { type AlgorandAccount, getAlgorandAccount } from './algorandAccount.ts'
import {
  ALGORAND_KNOWN_ASSETS,
  algorandAssetRisk,
  type AssetRisk,
  getAlgorandAsset,
  type Verification,
} from './algorandAssets.ts'

export interface AlgorandHolding {
  readonly assetId: bigint
  readonly symbol: string
  readonly name: string
  readonly decimals: number
  readonly amount: number
  readonly raw: bigint
  readonly usdPrice: number | null
  readonly verification: Verification
  readonly risk: AssetRisk
  readonly frozen: boolean
}

const MAX_ASSETS = 60

/** `unread` are assets whose decimals nobody tells: an amount in guessed ones would be wrong by millions. */
export async function getAlgorandHoldings(
  address: string,
  fetch?: Fetch,
): Promise<{ account: AlgorandAccount; assets: AlgorandHolding[]; unread: bigint[] }> {
  const account = await getAlgorandAccount(address, fetch)
  const listed = account.holdings
    .filter(({ assetId, amount }) => amount > 0n || ALGORAND_KNOWN_ASSETS.has(assetId))
    .slice(0, MAX_ASSETS)
  const assets = listed.map(async ({ assetId, amount: raw, frozen }): Promise<AlgorandHolding | bigint> => {
    const info = await getAlgorandAsset(assetId, fetch).catch(() => undefined)
    const known = ALGORAND_KNOWN_ASSETS.get(assetId)
    const decimals = info?.decimals ?? known?.decimals
    if (decimals === undefined) return assetId
    return {
      assetId,
      symbol: info?.unitName || known?.unitName || `ASA ${assetId}`,
      name: info?.name || known?.name || `ASA ${assetId}`,
      decimals,
      amount: displayNumber(raw, decimals),
      raw,
      usdPrice: info?.usd ?? (known ? 1 : null),
      verification: info?.verification ?? (known ? 'verified' : 'unverified'),
      risk: info ? algorandAssetRisk(info) : { level: 'ok', reasons: [] },
      frozen,
    }
  })
  const read = await Promise.all(assets)
  return {
    account,
    assets: read.filter((one) => typeof one !== 'bigint'),
    unread: read.filter((one) => typeof one === 'bigint'),
  }
}
