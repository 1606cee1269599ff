import { groupBy } from '#lib/groupBy.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { BUNDLED_TOKENS } from '#portfolio/core/bundledTokens.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { isVerifiedToken } from '#portfolio/core/tokenTrust.ts'
import type { MajorTokens } from '#portfolio/market/majorTokens.ts'
import type { PriceSource } from '#portfolio/market/prices.ts'

/** Whoever types dollars pays by a price, so one wrong answer must not become a hundred times the payment. */
const MOST = 2
const POOLS_MS = 4000

export const isFarFrom = (price: number, expected: number): boolean =>
  price > expected * MOST || price < expected / MOST

/** Unless a pool says the same. Where no pool can be asked, the price is believed when the next load hears it again. */
export async function withoutJumps(
  majors: MajorTokens,
  previous: Portfolio | undefined,
  prices: PriceSource,
): Promise<MajorTokens> {
  const jumped = (previous?.rows ?? []).filter(({ token, usd, ui }) => {
    const told = majors.get(token.symbol.toUpperCase())?.price
    return (
      usd && told !== undefined && isFarFrom(told, usd / ui) && isVerifiedToken(token.chainId, token.address)
    )
  })
  if (jumped.length === 0) return majors
  const believed = new Map(majors)
  await Promise.all(
    Array.from(
      groupBy(jumped, ({ token }) => token.symbol.toUpperCase()),
      async ([symbol, rows]) => {
        const pool = await withTimeout(poolPrice(symbol, prices), POOLS_MS)
        const told = majors.get(symbol)?.price ?? 0
        const isTrue =
          pool === undefined
            ? rows.every(({ priceStaleSince }) => priceStaleSince !== undefined)
            : !isFarFrom(told, pool)
        if (!isTrue) believed.delete(symbol)
      },
    ),
  )
  return believed
}

async function poolPrice(symbol: string, prices: PriceSource): Promise<number | undefined> {
  const known = BUNDLED_TOKENS.find(
    (token) => token.symbol.toUpperCase() === symbol && (token.priceAddress ?? token.address) !== 'native',
  )
  if (!known) return undefined
  const place = known.priceAddress ?? known.address
  return (await prices.getPrices(known.chainId, [place])).get(place.toLowerCase())
}
