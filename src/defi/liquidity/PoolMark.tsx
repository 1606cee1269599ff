import { type Address, zeroAddress } from 'viem'

import { LIQUIDITY_CHAIN } from '#config/deployment/liquidity.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

/** The two coins of a pool that anybody may have opened: a token never wears the logo of one it imitates. */
export function PoolMark({ tokens }: { tokens: readonly { currency: Address; symbol: string }[] }) {
  return (
    <span className="z-duo">
      {tokens.map(({ currency, symbol }) => (
        <TokenMark
          key={currency}
          badge={false}
          chainId={LIQUIDITY_CHAIN}
          symbol={symbol}
          address={currency === zeroAddress ? 'native' : currency}
        />
      ))}
    </span>
  )
}
