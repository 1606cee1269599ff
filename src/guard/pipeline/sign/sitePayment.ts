import type { PaidOut } from '#chains/payments.ts'
import type { SiteRequest } from '#guard/requests/siteRequest.ts'
import { type Moved, usdOf } from '#guard/simulation/valuation.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { attempt } from '#lib/attempt.ts'

/** The dearest of the coins that leave in the preview. Nothing for what only allows something. */
export function sitePayment(
  { origin }: Pick<SiteRequest, 'origin'>,
  to: string | undefined,
  paid: readonly Moved[] = [],
): PaidOut | undefined {
  const worth = ({ facts, amount }: Moved) => usdOf(facts, amount)
  const [most] = paid.toSorted((one, other) => (worth(other) ?? 0) - (worth(one) ?? 0))
  if (!most) return undefined
  const { address, symbol, decimals } = most.facts
  return {
    to: to ?? '',
    coin: { address, symbol },
    amount: decimals === undefined ? null : displayNumber(most.amount, decimals),
    usd: worth(most),
    site: attempt(() => new URL(origin).host) ?? origin,
  }
}
