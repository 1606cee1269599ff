import type { ExternalHolding } from './externalHolding.ts'

/** False for a token that only its maker vouches for: its symbol earns it no famous logo and no place among cash. */
export function isVettedHolding({
  src,
  usd,
  algorandAsset,
  starknetToken,
  symbol,
  name,
}: ExternalHolding): boolean {
  if (src === 'near-extra' || src === 'sui-coins') return false
  // These two chains price verified tokens only.
  const isToken = algorandAsset ? algorandAsset.assetId !== '0' : starknetToken !== undefined
  return !isToken || usd !== null || (symbol === 'STRK' && name === 'Starknet')
}

/** A token wears its chain. */
export function holdingPicture(holding: ExternalHolding) {
  const { src, symbol, iconUrl: imageUrl } = holding
  const [chainId, address] = tokenIdOf(holding)
  return {
    symbol: src === 'near-extra' ? '?' : symbol,
    chainId,
    address,
    imageUrl,
    trust: isVettedHolding(holding) ? ('verified' as const) : undefined,
  }
}

/** Empty for a chain's own coin. */
function tokenIdOf(holding: ExternalHolding): [chainId?: string, address?: string] {
  const { nearToken, tronToken, swapToken, algorandAsset, starknetToken, name } = holding
  if (nearToken) return ['near', nearToken.contractId]
  if (tronToken) return ['tron', tronToken.contract]
  if (swapToken) return [swapToken.chain, swapToken.identifier]
  if (algorandAsset && algorandAsset.assetId !== '0') return ['algorand', algorandAsset.assetId]
  return starknetToken && name !== 'Starknet' ? ['starknet', starknetToken.address] : []
}
