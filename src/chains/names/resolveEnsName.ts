import { createClient } from 'viem'
import { getEnsAddress, normalize } from 'viem/ens'

import { agreed } from '#chains/agreed.ts'
import { nodesInTurn } from '#chains/evm/evmClient.ts'
import { names } from '#config/deployment/names.ts'

/**
 * The address that an ENS name stands for, as several nodes have it; null when it has none. Throws for what can't be a name, or
 * can't be asked.
 */
export async function resolveEnsName(name: string, urls: readonly string[]): Promise<string | null> {
  const normal = normalize(name.trim())
  return agreed({ rpcs: urls }, ({ rpcs }) =>
    getEnsAddress(createClient({ transport: nodesInTurn(rpcs) }), {
      name: normal,
      universalResolverAddress: names.ensResolver,
    }),
  )
}
