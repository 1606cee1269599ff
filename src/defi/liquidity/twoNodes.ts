import { agreed } from '#chains/agreed.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isUserError } from '#lib/UserError.ts'

/**
 * For what a removal must bring: whoever ran the only node that is asked could name little of it, trade the pool there, and
 * take the difference.
 */
export function twoNodes<Answer>(
  chain: ChainDescriptor,
  read: (chain: ChainDescriptor) => Promise<Answer>,
  same: (one: NonNullable<Answer>, other: NonNullable<Answer>) => boolean,
): Promise<Answer> {
  return agreed(chain, read, { same }).catch((error: unknown) => {
    if (isUserError(error, 'nodes-disagree')) throw error
    // None could read all of it; one after another they may.
    return read(chain)
  })
}
