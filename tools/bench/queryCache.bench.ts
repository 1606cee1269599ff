import { decodeCacheValue, encodeCacheValue } from '#app/storage/cacheValue.ts'

import { ratio } from './ratio.ts'

const holdings = Array.from({ length: 2000 }, (_, at) => ({
  chainId: 'monad',
  token: { address: `0x${String(at).padStart(40, '0')}`, symbol: `T${at}`, decimals: 18 },
  raw: BigInt(at) * 10n ** 18n,
  ui: at,
  usd: at * 0.3,
  spark: Array.from({ length: 24 }, (_, hour) => at + hour / 7),
}))
const plain = holdings.map(({ raw, ...rest }) => ({ ...rest, raw: String(raw) }))
const [kept, json] = [encodeCacheValue(holdings), JSON.stringify(plain)]

/** The page does this a few seconds after every change of the portfolio. */
export const bench = async () => ({
  'holdings to cache text against plain JSON': await ratio(
    () => encodeCacheValue(holdings),
    () => JSON.stringify(plain),
  ),
  'cache text to holdings against plain JSON': await ratio(
    () => decodeCacheValue(kept),
    () => JSON.parse(json),
  ),
})
