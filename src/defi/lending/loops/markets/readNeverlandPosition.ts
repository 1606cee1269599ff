import type { Address } from 'viem'
import { getBlock, readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { LOOP_CONTRACTS, LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import {
  approveCall,
  approveDelegationCall,
  type LoopCall,
} from '#defi/lending/loops/core/calls/permissionCalls.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { badMarket } from '#defi/lending/loops/core/plan/PlanError.ts'
import { addressIn, isSame } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { AAVE_ORACLE_ABI, AAVE_POOL_ABI } from '#defi/lending/markets/aave/aaveAbi.ts'
import { balanceOf } from '#defi/lending/markets/lendReads.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'
import { UserError } from '#lib/UserError.ts'

import { CURVE_ABI, NEVERLAND_ABI as abi } from './loopAbis.ts'
import { allowanceOf, readMon } from './tokenReads.ts'

type NeverlandParams = ReturnType<typeof neverlandParams>

const pool = LOOP_CONTRACTS.NEVERLAND_POOL

/** In wei; health has 18 decimals, and is missing without a price. The debt is all that the owner owes the pool in WMON. */
export type NeverlandPosition = Awaited<ReturnType<typeof readNeverlandAccount>>

export function neverlandParams({ exec, collateral, debt }: LoopMarket) {
  if (exec?.adapter !== 'neverland' || !exec.params) throw new UserError(t('err.notYet'))
  const params = {
    pool: addressIn(exec.params, 'pool'),
    aToken: addressIn(exec.params, 'aToken'),
    variableDebtToken: addressIn(exec.params, 'variableDebtToken'),
    collateral: addressIn(exec.params, 'collateral'),
    debt: addressIn(exec.params, 'debt'),
    eMode: Number(exec.params['eModeCategory'] ?? 0),
  }
  if (params.pool !== pool) throw badMarket('unknown Neverland pool')
  if (!isSame(params.collateral, collateral.address) || !isSame(params.debt, debt.address))
    throw badMarket('the tokens do not match the market')
  return params
}

export const readReserve = (client: EvmClient, asset: Address) =>
  readContract(client, { abi: AAVE_POOL_ABI, address: pool, functionName: 'getReserveData', args: [asset] })

/** Also holds the snapshot's tokens against the pool: a plan calls them, so every opening starts from this read. */
export async function readNeverlandPosition(
  client: EvmClient,
  owner: Address,
  market: LoopMarket,
): Promise<NeverlandPosition> {
  const params = neverlandParams(market)
  const account = readNeverlandAccount(client, owner, params)
  // Made-up tokens fail this read too, but the verdict below says why.
  account.catch(() => undefined)
  const [supplied, borrowed] = await Promise.all([
    readReserve(client, params.collateral),
    readReserve(client, params.debt),
  ])
  if (
    supplied.aTokenAddress !== params.aToken ||
    borrowed.variableDebtTokenAddress !== params.variableDebtToken
  )
    throw badMarket('the pool names other tokens than the snapshot')
  if (!(await account).isPriced) throw new Error('Neverland’s oracle has no price')
  return account
}

/** The calls that withdraw what the router may still do: take a close's collateral, or borrow for an opening. */
export function revokeNeverlandPermissions(
  { aToken, variableDebtToken }: NeverlandParams,
  { aTokenAllowance, delegation }: NeverlandPosition,
): LoopCall[] {
  const router = LOOP_ROUTERS.neverland
  return [
    ...when(aTokenAllowance > 0n, approveCall(aToken, router, 0n)),
    ...when(delegation > 0n, approveDelegationCall(variableDebtToken, router, 0n)),
  ]
}

export async function readNeverlandAccount(
  client: EvmClient,
  owner: Address,
  { aToken, variableDebtToken, ...tokens }: NeverlandParams,
) {
  const router = LOOP_ROUTERS.neverland
  const eMode = readContract(client, { abi, address: pool, functionName: 'getUserEMode', args: [owner] })
  const [collateral, debt, category, account, mon, delegation, aTokenAllowance, block, prices] =
    await Promise.all([
      balanceOf(client, aToken, owner),
      balanceOf(client, variableDebtToken, owner),
      eMode.then(async (id) => ({ id: Number(id), threshold: await readThreshold(client, Number(id)) })),
      unlessRefused(
        readContract(client, {
          abi: AAVE_POOL_ABI,
          address: pool,
          functionName: 'getUserAccountData',
          args: [owner],
        }),
        undefined,
      ),
      readMon(client, owner),
      readContract(client, {
        abi,
        address: variableDebtToken,
        functionName: 'borrowAllowance',
        args: [owner, router],
      }),
      allowanceOf(client, aToken, owner, router),
      getBlock(client),
      unlessRefused(readPrices(client, [tokens.collateral, tokens.debt]), undefined),
    ])
  const [collateralValue, debtValue, , thresholdBps, , healthFactor] = account ?? [0n, 0n, 0n, 0n]
  return {
    collateral,
    debt,
    eMode: category.id,
    healthFactor,
    mon,
    delegation,
    aTokenAllowance,
    chainTime: block.timestamp,
    collateralValue,
    debtValue,
    thresholdBps,
    ownThresholdBps: category.threshold ?? thresholdBps,
    prices: prices ?? { collateral: 0n, debt: 0n },
    /** Without a price, values stand as nothing. A close then repays the whole debt, which needs none. */
    isPriced: account !== undefined && prices !== undefined,
  }
}

/** An efficiency mode has one threshold for all its tokens. */
async function readThreshold(client: EvmClient, eMode: number): Promise<bigint | undefined> {
  if (eMode === 0) return undefined
  const call = { abi, address: pool, functionName: 'getEModeCategoryData', args: [eMode] } as const
  return readContract(client, call).then(
    ({ liquidationThreshold }) => BigInt(liquidationThreshold),
    () => undefined,
  )
}

async function readPrices(client: EvmClient, assets: readonly [Address, Address]) {
  const provider = await readContract(client, { abi, address: pool, functionName: 'ADDRESSES_PROVIDER' })
  const oracle = await readContract(client, { abi, address: provider, functionName: 'getPriceOracle' })
  const [collateral, debt] = await readContract(client, {
    abi: AAVE_ORACLE_ABI,
    address: oracle,
    functionName: 'getAssetsPrices',
    args: [assets],
  })
  return collateral && debt ? { collateral, debt } : undefined
}

export const curveQuote = async (
  client: EvmClient,
  coinIn: number,
  coinOut: number,
  amount: bigint,
): Promise<bigint> =>
  amount === 0n
    ? 0n
    : readContract(client, {
        abi: CURVE_ABI,
        address: LOOP_CONTRACTS.CURVE_LST_POOL,
        functionName: 'get_dy',
        args: [BigInt(coinIn), BigInt(coinOut), amount],
      })
