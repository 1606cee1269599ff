import { type Address, maxUint256 } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { AAVE, type LendAsset } from '#config/deployment/lending.ts'
import {
  type HealthFactor,
  healthFactorFromRaw,
  type LoanAccount,
} from '#defi/lending/markets/core/health.ts'
import { rayToApy } from '#defi/lending/markets/core/rates.ts'
import { decodeReserveConfig, type ReserveConfig } from '#defi/lending/markets/core/reserveConfig.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { amountsOrZero, balanceOf, readable, readAsset } from '#defi/lending/markets/lendReads.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { AAVE_ORACLE_ABI, AAVE_POOL_ABI } from './aaveAbi.ts'

export interface AaveReserve {
  readonly asset: Address
  readonly symbol: string
  readonly decimals: number
  readonly priceUsd: number
  readonly supplyApy: number
  readonly borrowApy: number
  readonly config: ReserveConfig
  readonly aToken: Address
  readonly variableDebtToken: Address
}

export interface AavePosition {
  readonly reserve: AaveReserve
  readonly supplied: number
  readonly borrowed: number
  readonly wallet: number
  readonly suppliedUsd: number
  readonly borrowedUsd: number
  readonly suppliedRaw: bigint
  readonly borrowedRaw: bigint
  readonly walletRaw: bigint
  /** One of its balances couldn't be read and stands as 0. */
  readonly unread: boolean
}

export interface AaveAccount extends LoanAccount {
  readonly ltv: number
  readonly healthFactor: HealthFactor
  /** One of its coins has no price: health and sums are unknown and stand as nothing, and repaying works. */
  readonly isUnpriced: boolean
  /** One for each reserve, in their order. */
  readonly positions: readonly AavePosition[]
}

const AAVE_BASE_DECIMALS = 8
const POOL = { abi: AAVE_POOL_ABI, address: AAVE.pool }

const baseToUsd = (base: bigint) => displayNumber(base, AAVE_BASE_DECIMALS)
const knownAssets = new Map<Address, LendAsset>()

/** The active reserves, in the pool's order. One that can't be read is left out. */
export async function getAaveReserves(client: EvmClient = lendClient()): Promise<AaveReserve[]> {
  const assets = await readContract(client, { ...POOL, functionName: 'getReservesList' })
  const [prices, reserves] = await Promise.all([
    readPrices(client, assets),
    readable(assets.map((asset) => readReserve(client, asset))),
  ])
  return reserves
    .filter(({ config }) => config.active)
    .map((reserve) => ({ ...reserve, priceUsd: baseToUsd(prices[assets.indexOf(reserve.asset)] ?? 0n) }))
}

/** The oracle refuses all of them when it lacks one, which then counts as 0: the others' owners must get at their money. */
async function readPrices(client: EvmClient, assets: readonly Address[]): Promise<readonly bigint[]> {
  const ask = (wanted: readonly Address[]) =>
    readContract(client, {
      abi: AAVE_ORACLE_ABI,
      address: AAVE.oracle,
      functionName: 'getAssetsPrices',
      args: [wanted],
    })
  const all = await unlessRefused(ask(assets), undefined)
  if (all) return all
  return (await Promise.all(assets.map((asset) => unlessRefused(ask([asset]), [0n])))).flat()
}

async function readReserve(client: EvmClient, asset: Address): Promise<Omit<AaveReserve, 'priceUsd'>> {
  const [data, token] = await Promise.all([
    readContract(client, { ...POOL, functionName: 'getReserveData', args: [asset] }),
    knownAssets.get(asset) ?? readAsset(client, asset),
  ])
  knownAssets.set(asset, token)
  return {
    asset,
    symbol: token.symbol,
    decimals: token.decimals,
    supplyApy: rayToApy(data.currentLiquidityRate),
    borrowApy: rayToApy(data.currentVariableBorrowRate),
    config: decodeReserveConfig(data.configuration),
    aToken: data.aTokenAddress,
    variableDebtToken: data.variableDebtTokenAddress,
  }
}

export async function getAaveUser(
  user: Address,
  reserves: readonly AaveReserve[],
  client: EvmClient = lendClient(),
): Promise<AaveAccount> {
  const [account, positions] = await Promise.all([
    unlessRefused(
      readContract(client, { ...POOL, functionName: 'getUserAccountData', args: [user] }),
      undefined,
    ),
    Promise.all(reserves.map((reserve) => readPosition(client, user, reserve))),
  ])
  const [collateral, debt, available, threshold, ltv, health] = account ?? [0n, 0n, 0n, 0n, 0n, maxUint256]
  return {
    collateralUsd: baseToUsd(collateral),
    debtUsd: baseToUsd(debt),
    availableBorrowsUsd: baseToUsd(available),
    liquidationThreshold: Number(threshold) / 10_000,
    ltv: Number(ltv) / 10_000,
    healthFactor: healthFactorFromRaw(health),
    isUnpriced: !account,
    positions,
  }
}

async function readPosition(client: EvmClient, user: Address, reserve: AaveReserve): Promise<AavePosition> {
  const { aToken, variableDebtToken, asset, decimals, priceUsd } = reserve
  const { suppliedRaw, borrowedRaw, walletRaw, unread } = await amountsOrZero({
    suppliedRaw: balanceOf(client, aToken, user),
    borrowedRaw: balanceOf(client, variableDebtToken, user),
    walletRaw: balanceOf(client, asset, user),
  })
  const supplied = displayNumber(suppliedRaw, decimals)
  const borrowed = displayNumber(borrowedRaw, decimals)
  return {
    reserve,
    supplied,
    borrowed,
    wallet: displayNumber(walletRaw, decimals),
    suppliedUsd: supplied * priceUsd,
    borrowedUsd: borrowed * priceUsd,
    suppliedRaw,
    borrowedRaw,
    walletRaw,
    unread,
  }
}

/** Whether the rows may understate the account: a balance is unread, or the pool counts what no row shows. */
export const isPartlyRead = ({ positions, collateralUsd, debtUsd, isUnpriced }: AaveAccount): boolean =>
  isUnpriced ||
  positions.some(({ unread }) => unread) ||
  (collateralUsd > 0 && positions.every(({ suppliedRaw }) => suppliedRaw === 0n)) ||
  (debtUsd > 0 && positions.every(({ borrowedRaw }) => borrowedRaw === 0n))

export async function readAaveAccount(user: string, client: EvmClient = lendClient()): Promise<AaveAccount> {
  return getAaveUser(user as Address, await getAaveReserves(client), client)
}
