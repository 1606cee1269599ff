import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { LookupTable } from '#core/chains/solana/compileSolanaMessage.ts'
import { LOOKUP_TABLE_PROGRAM_ID } from '#core/chains/solana/programIds.ts'

import { parseLookupTableAddresses } from './core/review/accountLayouts.ts'
import { getAccountsBatched } from './getAccountsBatched.ts'

/** Those of the tables that exist. */
export async function readLookupTables(
  chain: Pick<ChainDescriptor, 'rpcs'>,
  addresses: readonly string[],
): Promise<LookupTable[]> {
  const accounts = await getAccountsBatched(chain, addresses)
  return addresses.flatMap((address, at) => {
    const table = accounts[at]
    return table?.owner === LOOKUP_TABLE_PROGRAM_ID
      ? { address, entries: parseLookupTableAddresses(table.data) }
      : []
  })
}
