import type { Address } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { EULER_CONTRACTS, EULER_VAULTS, type EulerMarketEntry } from '#config/deployment/lending.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { pastedAddress, readable } from '#defi/lending/markets/lendReads.ts'
import { lendStepT as t } from '#defi/lending/markets/texts.ts'
import { UserError } from '#lib/UserError.ts'

import { EULER_FACTORY_ABI } from './eulerAbi.ts'
import { type EulerVaultInfo, readEulerVault } from './readEulerVault.ts'

export interface EulerCollateral {
  readonly vault: EulerVaultInfo
  readonly borrowLtv: number
  readonly liquidationLtv: number
}

export interface EulerMarket extends EulerMarketEntry {
  readonly vault: EulerVaultInfo
  readonly collateralVaults: readonly EulerCollateral[]
}

/** The curated markets, then the pasted ones. A vault that can't be read is left out alone. */
export function loadEulerMarkets(
  pasted: readonly EulerMarketEntry[] = [],
  client: EvmClient = lendClient(),
): Promise<EulerMarket[]> {
  const reads = new Map<Address, Promise<EulerVaultInfo>>()
  const readOnce = (address: Address) => {
    const read = reads.get(address) ?? readEulerVault(address, client)
    reads.set(address, read)
    return read
  }
  const readMarket = async (entry: EulerMarketEntry): Promise<EulerMarket> => {
    const vault = await readOnce(entry.borrowVault)
    const collaterals = vault.ltv
      .filter(({ liquidation }) => liquidation > 0)
      .map(async (one) => ({
        vault: await readOnce(one.vault),
        borrowLtv: one.borrow,
        liquidationLtv: one.liquidation,
      }))
    return { ...entry, vault, collateralVaults: await readable(collaterals) }
  }
  return readable([...EULER_VAULTS, ...pasted].map(readMarket))
}

export async function resolveEulerVault(
  text: string,
  client: EvmClient = lendClient(),
): Promise<EulerMarketEntry> {
  const borrowVault = pastedAddress(text)
  const curated = EULER_VAULTS.find((entry) => entry.borrowVault === borrowVault)
  if (curated) return curated
  const isProxy = await readContract(client, {
    abi: EULER_FACTORY_ABI,
    address: EULER_CONTRACTS.eVaultFactory,
    functionName: 'isProxy',
    args: [borrowVault],
  })
  if (!isProxy) throw new UserError(t('notEuler'))
  return { borrowVault, name: (await readEulerVault(borrowVault, client)).symbol, curated: false }
}
