import { type BundledToken, tokensForChain } from '#portfolio/core/bundledTokens.ts'

/** The wallet's own entry for a token or for "native", in any letter case. */
export function curatedToken(chainId: string, token: string): BundledToken | undefined {
  const wanted = token.toLowerCase()
  return tokensForChain(chainId).find(({ address }) => address.toLowerCase() === wanted)
}
