import type { Address } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { EULER_CONTRACTS, type EulerMarketEntry } from '#config/deployment/lending.ts'
import { type EulerHealth, eulerHealth } from '#defi/lending/markets/core/eulerHealth.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { amountsOrZero, balanceOf } from '#defi/lending/markets/lendReads.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { EULER_VAULT_ABI, EVC_ABI } from './eulerAbi.ts'
import { type EulerMarket, loadEulerMarkets } from './eulerMarkets.ts'
import { type EulerVaultInfo, readEulerVault } from './readEulerVault.ts'

export interface EulerPosition {
  readonly vault: EulerVaultInfo
  readonly shares: bigint
  readonly supplied: number
  readonly borrowed: number
  readonly wallet: number
  readonly debtRaw: bigint
  readonly walletRaw: bigint
  /** One of its balances couldn't be read and stands as 0. */
  readonly unread: boolean
  readonly collateralEnabled: boolean
}

/** The one vault that the account borrows from. */
export interface EulerController {
  readonly address: Address
  /** Both are missing when they couldn't be read: such an account may be close to liquidation. */
  readonly vault?: EulerVaultInfo | undefined
  readonly health?: EulerHealth | undefined
}

export interface EulerAccountState {
  /** One for each vault of the markets, collateral vaults included. */
  readonly positions: ReadonlyMap<Address, EulerPosition>
  readonly controller: EulerController | undefined
}

export async function readEuler(
  owner: Address,
  pasted: readonly EulerMarketEntry[] = [],
  client: EvmClient = lendClient(),
) {
  const markets = await loadEulerMarkets(pasted, client)
  return { markets, state: await readEulerAccount(owner, markets, client) }
}

/** The main account only: no sub-accounts. */
async function readEulerAccount(
  owner: Address,
  markets: readonly EulerMarket[],
  client: EvmClient,
): Promise<EulerAccountState> {
  const all = markets.flatMap((market) => [
    market.vault,
    ...market.collateralVaults.map(({ vault }) => vault),
  ])
  const vaults = new Map(all.map((vault) => [vault.address, vault]))
  const evc = { abi: EVC_ABI, address: EULER_CONTRACTS.evc, args: [owner] } as const
  const [controller, enabled, held] = await Promise.all([
    readContract(client, { ...evc, functionName: 'getControllers' }).then(
      ([address]) => address && readController(client, owner, address, vaults.get(address)),
    ),
    readContract(client, { ...evc, functionName: 'getCollaterals' }),
    Promise.all([...vaults.values()].map((vault) => readPosition(client, owner, vault))),
  ])
  const positions = held.map((one) => ({ ...one, collateralEnabled: enabled.includes(one.vault.address) }))
  return { controller, positions: new Map(positions.map((one) => [one.vault.address, one])) }
}

async function readPosition(client: EvmClient, owner: Address, vault: EulerVaultInfo) {
  const contract = { abi: EULER_VAULT_ABI, address: vault.address }
  const { shares, debtRaw, walletRaw, unread } = await amountsOrZero({
    shares: balanceOf(client, vault.address, owner),
    debtRaw: readContract(client, { ...contract, functionName: 'debtOf', args: [owner] }),
    walletRaw: balanceOf(client, vault.asset.address, owner),
  })
  const worth =
    shares && (await readContract(client, { ...contract, functionName: 'convertToAssets', args: [shares] }))
  const whole = (raw: bigint) => displayNumber(raw, vault.asset.decimals)
  return {
    vault,
    shares,
    supplied: whole(worth),
    borrowed: whole(debtRaw),
    wallet: whole(walletRaw),
    debtRaw,
    walletRaw,
    unread,
  }
}

async function readController(
  client: EvmClient,
  owner: Address,
  address: Address,
  listed: EulerVaultInfo | undefined,
): Promise<EulerController> {
  const liquidity = (liquidation: boolean) =>
    readContract(client, {
      abi: EULER_VAULT_ABI,
      address,
      functionName: 'accountLiquidity',
      args: [owner, liquidation],
    })
  const [vault, values] = await Promise.all([
    listed ?? readEulerVault(address, client).catch(() => undefined),
    Promise.all([liquidity(true), liquidity(false)]).catch(() => undefined),
  ])
  return { address, vault, health: vault && values && eulerHealth(...values, vault.uoaDecimals) }
}
