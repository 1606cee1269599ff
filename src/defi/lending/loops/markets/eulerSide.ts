import type { Address } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { eulerSubAccount } from '#defi/lending/loops/core/plan/eulerMaths.ts'
import { badMarket } from '#defi/lending/loops/core/plan/PlanError.ts'
import type { EulerRef } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { EULER_VAULT_ABI as abi, EVC_ABI } from '#defi/lending/markets/euler/eulerAbi.ts'
import { balanceOf } from '#defi/lending/markets/lendReads.ts'

import { EULER_LOOP_ABI } from './loopAbis.ts'
import { assetOf, previewOf } from './tokenReads.ts'

/** The sub-account's debt and its shares of the collateral vault. */
export function eulerHoldings(client: EvmClient, owner: Address, ref: EulerRef) {
  const account = eulerSubAccount(owner, ref.subAccount)
  return Promise.all([
    readContract(client, { abi, address: ref.debtVault, functionName: 'debtOf', args: [account] }),
    balanceOf(client, ref.collateralVault, account),
  ])
}

export const isEulerOperator = (client: EvmClient, owner: Address, { evc, subAccount, router }: EulerRef) =>
  readContract(client, {
    abi: EULER_LOOP_ABI,
    address: evc,
    functionName: 'isAccountOperatorAuthorized',
    args: [eulerSubAccount(owner, subAccount), router],
  })

export async function readEulerSide(client: EvmClient, owner: Address, ref: EulerRef) {
  const { collateralVault, debtVault: address, subAccount } = ref
  const account = eulerSubAccount(owner, subAccount)
  const [[debt, shares], authorized, controllers, collateralCash, terms] = await Promise.all([
    eulerHoldings(client, owner, ref),
    isEulerOperator(client, owner, ref),
    readContract(client, { abi: EVC_ABI, address: ref.evc, functionName: 'getControllers', args: [account] }),
    readContract(client, { abi, address: collateralVault, functionName: 'cash' }),
    readTerms(client, ref),
  ])
  const [collateral, liquidity] = await Promise.all([
    shares > 0n ? previewOf(client, collateralVault, 'previewRedeem', shares) : 0n,
    debt > 0n
      ? readContract(client, { abi, address, functionName: 'accountLiquidity', args: [account, true] }).catch(
          () => undefined,
        )
      : undefined,
  ])
  const [collateralValue, liabilityValue] = liquidity ?? [0n, 0n]
  return {
    adapter: 'euler',
    collateral,
    debt,
    healthFactor: liabilityValue > 0n ? (collateralValue * 10n ** 18n) / liabilityValue : undefined,
    authorized,
    account,
    subAccount,
    shares,
    controllers,
    collateralCash,
    ...terms,
  } as const
}

async function readTerms(client: EvmClient, ref: EulerRef) {
  const { collateralVault, debtVault: address } = ref
  const [debtAsset, collateralAsset, borrowLiquidity, ltvBorrowBps, ltvLiqBps, oracle, unitOfAccount] =
    await Promise.all([
      assetOf(client, address),
      assetOf(client, collateralVault),
      readContract(client, { abi, address, functionName: 'cash' }),
      readContract(client, { abi, address, functionName: 'LTVBorrow', args: [collateralVault] }),
      readContract(client, { abi, address, functionName: 'LTVLiquidation', args: [collateralVault] }),
      readContract(client, { abi: EULER_LOOP_ABI, address, functionName: 'oracle' }),
      readContract(client, { abi, address, functionName: 'unitOfAccount' }),
    ])
  if (debtAsset !== ref.debtToken || collateralAsset !== ref.collateralToken)
    throw badMarket('the vaults do not hold the tokens the snapshot names')
  return { borrowLiquidity, ltvBorrowBps, ltvLiqBps, oracle, unitOfAccount }
}
