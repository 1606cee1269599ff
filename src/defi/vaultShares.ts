// A deposit into an ERC-4626 vault names no least amount of its own. Somebody can make the vault's shares too dear for it to
// buy any, and a contract that is no vault gives none.

import { erc4626Abi } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Terms } from '#lib/terms.ts'

/** The shares for a deposit; nothing when they aren't worth it, by the vault's own account. */
export async function fairShares(
  chain: ChainDescriptor,
  address: Hex,
  assets: bigint,
): Promise<bigint | undefined> {
  const [client, vault] = [evmClient(chain), { abi: erc4626Abi, address }]
  const shares = await readContract(client, { ...vault, functionName: 'previewDeposit', args: [assets] })
  const worth = await readContract(client, { ...vault, functionName: 'convertToAssets', args: [shares] })
  // Both ways are rounded down.
  return (worth + 2n) * 100n < assets * 98n ? undefined : shares
}

/** The calldata says what leaves, so it may go untried. */
export const depositTerms = (
  owner: string,
  vault: string,
  asset: string,
  assets: bigint,
  shares: bigint,
): Terms => ({
  gives: [{ token: asset, atMost: assets }],
  gets: [{ token: vault, to: owner, atLeast: (shares * 98n) / 100n }],
  untried: true,
})
