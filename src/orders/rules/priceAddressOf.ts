import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import type { OrderSubject } from './core/orderRule.ts'

/** The address that markets know the subject by: for a network's own coin its wrapped token, if it has one. */
export const priceAddressOf = ({
  chainId,
  token,
}: Pick<OrderSubject, 'chainId' | 'token'>): string | undefined =>
  token === 'native' ? tokensForChain(chainId)[0]?.priceAddress : token
