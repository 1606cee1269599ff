import { agreedAnswer } from '#chains/agreedAnswer.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isUserError } from '#lib/UserError.ts'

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
  try {
    return (await agreedAnswer(chain.rpcs, ask, isSame, SECOND_MS)) ?? undefined
  } catch (error) {
    if (isUserError(error, 'nodes-disagree')) throw error
    // None could read all of it; one after another they may.
    return read(chain)
  }
}
