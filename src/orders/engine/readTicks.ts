import { groupBy } from '#lib/groupBy.ts'
import type { PriceTick } from '#orders/rules/core/evaluate.ts'
import { type OrderRule, priceKey } from '#orders/rules/core/orderRule.ts'
import { priceAddressOf } from '#orders/rules/priceAddressOf.ts'
import type { PriceSource } from '#portfolio/market/prices.ts'

/** One request for each network, all at once. A network that doesn't answer gives no ticks. */
export async function readTicks(
  rules: readonly OrderRule[],
  prices: PriceSource,
  at: number,
): Promise<PriceTick[]> {
  const subjects = new Map(rules.map(({ subject }) => [priceKey(subject), subject]))
  // Markets get the address as it was written: Solana's are case-sensitive.
  const wanted = [...subjects].flatMap(([key, subject]) => {
    const address = priceAddressOf(subject)
    return address ? [{ key, address, chainId: subject.chainId }] : []
  })
  const answers = await Promise.allSettled(
    Array.from(
      groupBy(wanted, ({ chainId }) => chainId),
      async ([chainId, tokens]) => {
        const known = await prices.getPrices(chainId, [...new Set(tokens.map(({ address }) => address))])
        return tokens.flatMap(({ key, address }) => {
          const price = known.get(address.toLowerCase())
          return price === undefined ? [] : [{ key, price, at }]
        })
      },
    ),
  )
  return answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []))
}
