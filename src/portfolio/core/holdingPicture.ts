import type { ExternalHolding } from './externalHolding.ts'
import { tokenPlace } from './holdingKey.ts'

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

/** A stranger's token without a price is no money. */
export const isMoney = (holding: ExternalHolding): boolean =>
  Boolean(holding.amount) && (holding.usd !== null || isVettedHolding(holding))

/** A token wears its chain. */
export function holdingPicture(holding: ExternalHolding) {
  const { src, symbol, iconUrl: imageUrl } = holding
  const isStrk = holding.starknetToken && holding.name === 'Starknet'
  const token = isStrk ? undefined : tokenPlace(holding)
  return {
    symbol: src === 'near-extra' ? '?' : symbol,
    chainId: token?.network,
    address: token?.address,
    imageUrl,
    trust: isVettedHolding(holding) ? ('verified' as const) : undefined,
  }
}
