import type { Address } from 'viem'
import { getBalance, readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { LOOP_CONTRACTS, LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { when } from '#defi/lending/loops/core/calls/assembleCalls.ts'
import { approveCall, type LoopCall } from '#defi/lending/loops/core/calls/permissionCalls.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { badMarket } from '#defi/lending/loops/core/plan/PlanError.ts'
import { addressIn, isSame } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { loopT as t } from '#defi/lending/loops/texts.ts'
import { AAVE_POOL_ABI } from '#defi/lending/markets/aave/aaveAbi.ts'
import { balanceOf } from '#defi/lending/markets/lendReads.ts'
import { UserError } from '#lib/UserError.ts'

import { CURVE_ABI, NEVERLAND_ABI as abi } from './loopAbis.ts'
import { allowanceOf } from './tokenReads.ts'

type NeverlandParams = ReturnType<typeof neverlandParams>

/** In wei; health has 18 decimals. The debt is all that the owner owes the pool in WMON. */
export type NeverlandPosition = Awaited<ReturnType<typeof readAccount>>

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
  if (params.pool !== LOOP_CONTRACTS.NEVERLAND_POOL) throw badMarket('unknown Neverland pool')
  if (!isSame(params.collateral, collateral.address) || !isSame(params.debt, debt.address))
    throw badMarket('the tokens do not match the market')
  return params
}

/** Also holds the snapshot's tokens against the pool: a plan calls them, so every plan starts from this read. */
export async function readNeverlandPosition(
  client: EvmClient,
  owner: Address,
  market: LoopMarket,
): Promise<NeverlandPosition> {
  const params = neverlandParams(market)
  const reserve = (asset: Address) =>
    readContract(client, {
      abi: AAVE_POOL_ABI,
      address: params.pool,
      functionName: 'getReserveData',
      args: [asset],
    })
  const account = readAccount(client, owner, params)
  // Made-up tokens fail this read too, but the verdict below says why.
  account.catch(() => undefined)
  const [supplied, borrowed] = await Promise.all([reserve(params.collateral), reserve(params.debt)])
  if (
    supplied.aTokenAddress !== params.aToken ||
    borrowed.variableDebtTokenAddress !== params.variableDebtToken
  )
    throw badMarket('the pool names other tokens than the snapshot')
  return account
}

/** The call that withdraws a close's approval, if the router still has it. */
export async function revokeNeverlandApproval(
  client: EvmClient,
  owner: Address,
  market: LoopMarket,
): Promise<LoopCall[]> {
  const { aTokenAllowance } = await readNeverlandPosition(client, owner, market)
  return when(aTokenAllowance > 0n, approveCall(neverlandParams(market).aToken, LOOP_ROUTERS.neverland, 0n))
}

async function readAccount(
  client: EvmClient,
  owner: Address,
  { pool, aToken, variableDebtToken }: NeverlandParams,
) {
  const router = LOOP_ROUTERS.neverland
  const [collateral, debt, eMode, account, mon, delegation, aTokenAllowance] = await Promise.all([
    balanceOf(client, aToken, owner),
    balanceOf(client, variableDebtToken, owner),
    readContract(client, { abi, address: pool, functionName: 'getUserEMode', args: [owner] }),
    readContract(client, {
      abi: AAVE_POOL_ABI,
      address: pool,
      functionName: 'getUserAccountData',
      args: [owner],
    }),
    getBalance(client, { address: owner }),
    readContract(client, {
      abi,
      address: variableDebtToken,
      functionName: 'borrowAllowance',
      args: [owner, router],
    }),
    allowanceOf(client, aToken, owner, router),
  ])
  return {
    collateral,
    debt,
    eMode: Number(eMode),
    healthFactor: account[5],
    mon,
    delegation,
    aTokenAllowance,
  }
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
