import type { ChainDescriptor } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

/** Whose keys a payment is for: money for a wrong one is lost, so every node that answers has to name the same. */
export async function agreedAnswer<Answer>(
  chain: ChainDescriptor,
  read: (node: ChainDescriptor) => Promise<Answer | null>,
  isSame: (one: Answer, other: Answer) => boolean,
): Promise<Answer | null> {
  const answers = await Promise.allSettled(chain.rpcs.map((url) => read({ ...chain, rpcs: [url] })))
  const heard = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []))
  if (heard.length === 0) return read(chain)
  // One that lags doesn't know of them yet.
  const [first = null, ...others] = heard.filter((answer) => answer !== null)
  if (first !== null && others.some((other) => !isSame(first, other))) throw new UserError(t('nodesDisagree'))
  return first
}
