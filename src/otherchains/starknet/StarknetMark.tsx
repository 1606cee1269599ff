import { isVerifiedStarknetToken, type StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

/** Only a verified token gets the logo that it names. */
export function StarknetMark({ token, size }: { token: StarknetToken; size?: number }) {
  const { symbol, address, logo } = token
  const imageUrl = isVerifiedStarknetToken(token) ? logo : undefined
  return (
    <TokenMark
      symbol={symbol}
      chainId="starknet"
      address={address}
      imageUrl={imageUrl}
      size={size}
      badge={false}
    />
  )
}
