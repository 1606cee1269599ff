import type { NearIntentsCatalogEntry } from '#chains/near/nearTokenDiscovery.ts'
import { near } from '#config/deployment/near.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { stakedRate } from '#portfolio/external/nearSources.ts'

import { contractOf } from './core/nearSwapTokens.ts'

/** In dollars, and not from the exchange that quotes the swap. Home knows no price of a token that isn't held. */
export async function askNearPrice(
  id: string,
  catalogue: readonly Pick<NearIntentsCatalogEntry, 'contractId' | 'priceUsd'>[],
): Promise<number | undefined> {
  const priceOf = (contract: string) => catalogue.find(({ contractId }) => contractId === contract)?.priceUsd
  const [listed, nearUsd] = [priceOf(contractOf(id)), priceOf(WRAP_NEAR)]
  if (listed || !nearUsd || id !== near.metaPool) return listed
  const rate = await stakedRate(id)
  return rate && rate * nearUsd
}
