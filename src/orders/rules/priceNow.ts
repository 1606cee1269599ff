import { withTimeout } from '#lib/withTimeout.ts'
import { isFarFrom } from '#portfolio/load/withoutJumps.ts'
import { LayeredPrices } from '#portfolio/market/prices.ts'

import type { OrderSubject } from './core/orderRule.ts'
import { priceAddressOf } from './priceAddressOf.ts'
import { otherPricesNow, pricesNow } from './pricesNow.ts'

/** How long arming a rule waits for it, and for the first market. */
const WAIT_MS = 4000
const FIRST_MS = 1500

/**
 * The price that a new rule starts from. The one on the screen may be old, and a trailing rule would trade at
 * once; it stands where the new one is far from it or doesn't come.
 */
export async function priceNow(subject: OrderSubject, shown?: number): Promise<number | undefined> {
  const address = priceAddressOf(subject)
  if (!address) return shown
  const prices = new LayeredPrices([pricesNow(), otherPricesNow()], FIRST_MS)
  const asked = prices.getPrices(subject.chainId, [address])
  const price = (await withTimeout(asked, WAIT_MS))?.get(address.toLowerCase())
  return price === undefined || (shown !== undefined && isFarFrom(price, shown)) ? shown : price
}
