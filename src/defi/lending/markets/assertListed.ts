import { agreed } from '#chains/agreed.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'

import { lendStepT as t } from './texts.ts'

/**
 * For a contract that takes the person's money and whose address a node has named: two nodes have to name it, or a lying one
 * could put its own in the place.
 */
export async function assertListed(
  chain: ChainDescriptor,
  lists: (client: EvmClient) => Promise<boolean>,
): Promise<void> {
  const isListed = await agreed(chain, (one) => lists(evmClient(one)))
  if (!isListed) throw new UserError(t('unlisted'))
}
