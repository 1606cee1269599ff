import { type BundledToken, tokensForChain } from '#portfolio/core/bundledTokens.ts'

export function curatedToken(chainId: string, token: string): BundledToken | undefined {
  const wanted = token.toLowerCase()
  return tokensForChain(chainId).find(({ address }) => address.toLowerCase() === wanted)
}
