import { createClient } from 'viem'
import { getEnsAddress, normalize } from 'viem/ens'

import { nodesInTurn } from '#chains/evm/evmClient.ts'
import { names } from '#config/deployment/names.ts'

/** The address that an ENS name stands for; null when it has none. Throws for what can't be a name, or can't be asked. */
export async function resolveEnsName(name: string, urls: readonly string[]): Promise<string | null> {
  const client = createClient({ transport: nodesInTurn(urls) })
  return getEnsAddress(client, {
    name: normalize(name.trim()),
    universalResolverAddress: names.ensResolver,
  })
}
