import { CoinMark } from '#app/ui/CoinMark.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { isCoin, type TokenPicture } from '#app/ui/tokenImageCandidates.ts'

import { tokenTrust } from './core/tokenTrust.ts'

/** Never with the logo of a token that it imitates. */
export function TokenMark({
  size,
  badge = true,
  ...token
}: Omit<TokenPicture, 'trust'> & {
  size?: number | undefined
  /** Off for a row that sums up several networks. */
  badge?: boolean
}) {
  const Mark = badge ? CoinMark : TokenIcon
  return <Mark {...token} trust={trustOf(token)} size={size} />
}

const MARKS = { known: 'verified', copy: 'lookalike', stranger: undefined } as const

function trustOf({ symbol, chainId, address }: TokenPicture): TokenPicture['trust'] {
  if (isCoin(address) || !chainId) return undefined
  return MARKS[tokenTrust({ chainId, address: address ?? 'native', symbol })]
}
