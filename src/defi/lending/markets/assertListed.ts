import { agreedAnswer } from '#chains/agreedAnswer.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'

import { lendStepT as t } from './texts.ts'

const SECOND_MS = 1_500

/**
 * For a contract that takes the person's money and whose address a node has named: two nodes have to name it, or a lying one
 * could put its own in the place.
 */
export async function assertListed(
  chain: ChainDescriptor,
  lists: (client: EvmClient) => Promise<boolean>,
): Promise<void> {
  const ask = (node: string) => lists(evmClient({ ...chain, rpcs: [node] }))
  if (!(await agreedAnswer(chain.rpcs, ask, undefined, SECOND_MS))) throw new UserError(t('unlisted'))
}
