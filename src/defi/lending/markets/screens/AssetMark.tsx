/*
 * Draws an asset's token mark for the lending chain, without a badge; the decimals aren't needed.
 */
import { LEND_CHAIN, type LendAsset } from '#config/deployment/lending.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

export function AssetMark({
  asset: { symbol, address },
  size,
}: {
  asset: Omit<LendAsset, 'decimals'>
  size?: number
}) {
  return <TokenMark symbol={symbol} address={address} chainId={LEND_CHAIN} badge={false} size={size} />
}
