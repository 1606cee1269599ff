import { depthOf, type MarketPair, type Offer } from '#portfolio/core/marketPair.ts'

/** That of its deepest pool for each token, by address in lower case, whichever side of the pool it is on. */
export function deepestOffers(pairs: readonly MarketPair[]): Map<string, Offer> {
  const deepest = new Map<string, Offer>()
  const hear = (address: string, offer: Offer) => {
    const known = deepest.get(address.toLowerCase())
    if (address && (!known || depthOf(offer) > depthOf(known))) deepest.set(address.toLowerCase(), offer)
  }
  for (const pair of pairs) {
    hear(pair.baseToken.address, pair)
    hear(pair.quoteToken.address, pair.quoteOffer)
  }
  return deepest
}
