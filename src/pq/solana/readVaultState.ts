import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { parseVaultState, type PqVaultState } from '#core/pq/vault/vaultState.ts'
import { getAccountsBatched } from '#guard/solana/getAccountsBatched.ts'

/** Nothing for a vault that has only been paid so far. */
export async function readVaultState(
  chain: ChainDescriptor,
  address: string,
): Promise<PqVaultState | undefined> {
  const [account] = await getAccountsBatched(chain, [address])
  return account?.owner === PQ_VAULT_PROGRAM_ID ? parseVaultState(account.data) : undefined
}
