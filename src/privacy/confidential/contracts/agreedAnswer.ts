import type { ChainDescriptor } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

/** How much later than the first a node may answer: a silent one would hold up every payment. */
const LATER_MS = 5000

/** Whose keys a payment is for: money for a wrong one is lost, so every node that answers has to name the same. */
export async function agreedAnswer<Answer>(
  chain: ChainDescriptor,
  read: (node: ChainDescriptor) => Promise<Answer | null>,
  isSame: (one: Answer, other: Answer) => boolean,
): Promise<Answer | null> {
  const heard: (Answer | null)[] = []
  const asked = chain.rpcs.map(async (url) => heard.push(await read({ ...chain, rpcs: [url] })))
  await Promise.any(asked).catch(() => undefined)
  await withTimeout(Promise.allSettled(asked), LATER_MS)
  if (heard.length === 0) return read(chain)
  // One that lags doesn't know of them yet.
  const [first = null, ...others] = heard.filter((answer) => answer !== null)
  if (first !== null && others.some((other) => !isSame(first, other))) throw new UserError(t('nodesDisagree'))
  return first
}
