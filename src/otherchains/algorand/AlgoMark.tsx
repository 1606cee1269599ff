/*
 * Draws an Algorand token through the shared TokenMark, without a badge and with a null logo
 * passed as undefined.
 */
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { algoAddress, type AlgoToken } from './algoToken.ts'

export function AlgoMark({ token, size }: { token: AlgoToken; size?: number }) {
  return (
    <TokenMark
      symbol={token.symbol}
      chainId="algorand"
      address={algoAddress(token)}
      imageUrl={token.logo ?? undefined}
      size={size}
      badge={false}
    />
  )
}
