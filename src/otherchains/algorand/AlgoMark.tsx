import { TokenMark } from '#portfolio/TokenMark.tsx'

import type { AlgoToken } from './algoToken.ts'

export function AlgoMark({ token: { id, symbol, logo }, size }: { token: AlgoToken; size?: number }) {
  const address = id === 0n ? 'native' : String(id)
  return (
    <TokenMark
      symbol={symbol}
      chainId="algorand"
      address={address}
      imageUrl={logo ?? undefined}
      size={size}
      badge={false}
    />
  )
}
