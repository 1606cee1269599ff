import { normalizeSuiId } from '#core/chains/sui/suiCoinType.ts'

import type { ExternalHolding } from './externalHolding.ts'
import type { Place } from './lostAddresses.ts'

type Identity = Omit<ExternalHolding, 'amount' | 'usd' | 'change24h'>

/** Two holdings are the same when their keys are equal. */
export function holdingKey(holding: Identity): string {
  const { cosmosChainId, nearToken, tronToken, algorandAsset, starknetToken, swapToken } = holding
  if (cosmosChainId) return `cosmos:${cosmosChainId}`
  if (nearToken) return `near:${nearToken.contractId}`
  if (tronToken) return `tron:${tronToken.contract}`
  if (algorandAsset) return `algorand${algorandAsset.accountType ? '-classic' : ''}:${algorandAsset.assetId}`
  if (starknetToken) return `starknet:${starknetToken.address}`
  if (!swapToken) return `native:${holding.symbol}:${holding.name}`
  const { chain, identifier } = swapToken
  return `swap:${chain}:${chain === 'sui' ? normalizeSuiId(identifier) : identifier}`
}

/** A token's contract or id; nothing for a chain's own coin, but for STRK, which is a contract. */
export function tokenPlace(holding: ExternalHolding): Place | undefined {
  const { tronToken, nearToken, starknetToken, algorandAsset, swapToken } = holding
  if (tronToken) return { network: 'tron', address: tronToken.contract }
  if (nearToken) return { network: 'near', address: nearToken.contractId }
  if (starknetToken) return { network: 'starknet', address: starknetToken.address }
  if (swapToken) return { network: swapToken.chain, address: swapToken.identifier }
  return algorandAsset && algorandAsset.assetId !== '0'
    ? { network: 'algorand', address: algorandAsset.assetId }
    : undefined
}

/** The coin of this symbol itself. Anybody can give a token the same one. */
export function isNativeCoin(holding: ExternalHolding, symbol: string): boolean {
  return holding.symbol === symbol && holdingKey(holding).startsWith('native:')
}
