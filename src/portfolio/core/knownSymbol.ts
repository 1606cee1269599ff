import { assetKey } from '#core/chains/nativeToken.ts'
import { NEAR_TOKENS } from '#core/chains/near/nearTokens.ts'

import { BUNDLED_TOKENS } from './bundledTokens.ts'

const SYMBOLS: ReadonlyMap<string, string> = new Map([
  ...BUNDLED_TOKENS.flatMap(({ chainId, address, priceAddress = address, symbol }) =>
    [address, priceAddress].map((place) => [assetKey(chainId, place), symbol] as const),
  ),
  ...NEAR_TOKENS.map(({ contractId, symbol }) => [assetKey('near', contractId), symbol] as const),
])

/** In upper case, of a token on the wallet's lists, also where pools name a network's coin in their own way. */
export const knownSymbol = (chainId: string, address: string): string | undefined =>
  SYMBOLS.get(assetKey(chainId, address))?.toUpperCase()
