import { ChainIcon, isHomeCoin } from './ChainIcon.tsx'
import { sizeStyle } from './CoinDisc.tsx'
import { TokenIcon } from './TokenIcon.tsx'
import { isCoin, type TokenPicture } from './tokenImageCandidates.ts'

/** A coin wearing its network as a badge. A network's own coin at home has none. */
export function CoinMark({ size, ...token }: TokenPicture & { size?: number | undefined }) {
  const { symbol, chainId, address } = token
  if (!chainId || (isCoin(address) && isHomeCoin(chainId, symbol)))
    return <TokenIcon {...token} size={size} />
  return (
    <span className="z-badged" style={sizeStyle(size)}>
      <TokenIcon {...token} />
      <span aria-hidden="true">
        <ChainIcon chainId={chainId} />
      </span>
    </span>
  )
}
