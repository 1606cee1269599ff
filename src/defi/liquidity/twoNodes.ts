import { agreedAnswer } from '#chains/agreedAnswer.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

const SECOND_MS = 3_000

/**
 * For what a removal must bring: whoever ran the only node that is asked could name little of it, trade the pool there, and
 * take the difference.
 */
export async function twoNodes<Answer>(
  chain: ChainDescriptor,
  read: (chain: ChainDescriptor) => Promise<Answer | undefined>,
  isSame: (one: Answer, other: Answer) => boolean,
): Promise<Answer | undefined> {
  const ask = async (node: string) => (await read({ ...chain, rpcs: [node] })) ?? null
  return (await agreedAnswer(chain.rpcs, ask, isSame, SECOND_MS)) ?? undefined
}
