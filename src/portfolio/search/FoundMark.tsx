import { CoinMark } from '#app/ui/CoinMark.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { copiesVerifiedTicker } from '#portfolio/core/tokenTrust.ts'

interface FoundMarkProps {
  token: { chainId: string; address: string; symbol: string; imageUrl?: string | null | undefined }
  size?: number
  badge?: boolean
}

/** A token that copies a curated symbol gets no picture. */
export function FoundMark({ token, size, badge = true }: FoundMarkProps) {
  const { chainId, address, symbol, imageUrl } = token
  const picture = { chainId, address, symbol, size }
  if (!copiesVerifiedTicker(token))
    return <TokenMark {...picture} badge={badge} imageUrl={imageUrl ?? undefined} />
  const Mark = badge ? CoinMark : TokenIcon
  return <Mark {...picture} trust="lookalike" />
}
