import type { ChainDescriptor } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'

import { type EarlierPayment, earlierPayment, forgetEarlierPayments } from './openSolanaPayments.ts'

/** For what has no review to warn on: a payment whose end nobody saw stops the next one of its route once. */
export async function assertNoEarlierPayment(
  chain: ChainDescriptor,
  route: string,
  sentences: (earlier: EarlierPayment) => string,
): Promise<void> {
  const earlier = await earlierPayment(chain, route)
  if (!earlier) return
  if (earlier !== 'open') await forgetEarlierPayments(route)
  throw new UserError(sentences(earlier), { code: earlier === 'arrived' ? 'earlier-landed' : 'earlier-open' })
}
