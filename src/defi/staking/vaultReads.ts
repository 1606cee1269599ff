import { call, getBlockNumber, readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { LstVault } from '#portfolio/core/monadLsts.ts'

import { buildDirectDepositTx, ERC4626_ABI } from './core/directDeposit.ts'
import { type MeasuredYield, measureYield } from './core/measureYield.ts'

export interface VaultYield extends MeasuredYield {
  readonly symbol: string
  /** Wei for one whole share. */
  readonly rateNow: bigint
  /** 0 when it can't be read. */
  readonly totalAssets: bigint
}

/** Throws only when the present share price or block can't be read. */
export async function readVaultYield(
  chain: ChainDescriptor,
  { address, symbol }: LstVault,
): Promise<VaultYield> {
  const client = evmClient(chain)
  const vault = { abi: ERC4626_ABI, address }
  const rateAt = (blockNumber?: bigint) =>
    readContract(client, { ...vault, functionName: 'convertToAssets', args: [10n ** 18n], blockNumber })
  const [rateNow, totalAssets, head] = await Promise.all([
    rateAt(),
    readContract(client, { ...vault, functionName: 'totalAssets' }).catch(() => 0n),
    getBlockNumber(client),
  ])
  return { symbol, rateNow, totalAssets, ...(await measureYield(rateNow, head, rateAt)) }
}

/** The shares that the owner would get for this much MON; nothing when the vault wouldn't take it. */
export async function previewDirectDeposit(
  chain: ChainDescriptor,
  vault: LstVault,
  amount: bigint,
  owner: Hex,
): Promise<bigint | undefined> {
  const client = evmClient(chain)
  const contract = { abi: ERC4626_ABI, address: vault.address }
  try {
    const [shares, most] = await Promise.all([
      readContract(client, { ...contract, functionName: 'previewDeposit', args: [amount] }),
      readContract(client, { ...contract, functionName: 'maxDeposit', args: [owner] }),
      // A vault whose asset is WMON previews a deposit, and then refuses MON.
      call(client, { account: owner, ...buildDirectDepositTx(vault, amount, owner) }),
    ])
    return shares > 0n && amount <= most ? shares : undefined
  } catch {
    return undefined
  }
}
