import { depthOf, type MarketPair, type Offer } from '#portfolio/core/marketPair.ts'

/** That of its deepest pool for each token, by address in lower case, whichever side of the pool it is on. */
export function deepestOffers(pairs: readonly MarketPair[]): Map<string, Offer> {
  const deepest = new Map<string, Offer>()
  const hear = (address: string, offer: Offer) => {
    const known = deepest.get(address.toLowerCase())
    if (address && (!known || saysMore(offer, known))) deepest.set(address.toLowerCase(), offer)
  }
  for (const pair of pairs) {
    hear(pair.baseToken.address, pair)
    hear(pair.quoteToken.address, pair.quoteOffer)
  }
  return deepest
}

/** Of two that are as deep, the one that can tell. */
function saysMore(offer: Offer, known: Offer): boolean {
  const deeper = depthOf(offer) - depthOf(known)
  return deeper > 0 || (deeper === 0 && known.isBacked === 'unknown' && offer.isBacked !== 'unknown')
}
