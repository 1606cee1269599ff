import { acquiredTokensFor } from '#portfolio/acquiredTokens.ts'
import { isVerifiedToken } from '#portfolio/core/tokenTrust.ts'

/** On the wallet's list, or bought with it. A site can make up any number of others. */
export function ownCoins(chainId: string): (address: string | undefined) => boolean {
  const bought = new Set(acquiredTokensFor(chainId).map(({ address }) => address.toLowerCase()))
  return (address = '') => isVerifiedToken(chainId, address) || bought.has(address.toLowerCase())
}
