import { type Address, maxUint256, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { EULER_CONTRACTS, type LendAsset } from '#config/deployment/lending.ts'
import { ownAsset, readAsset } from '#defi/lending/markets/lendReads.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { tokenName, tokenSymbol } from '#portfolio/core/strangerText.ts'

import { EULER_LENS_ABI, EULER_VAULT_ABI } from './eulerAbi.ts'

/** Amounts are whole tokens of the asset; LTVs and yields are fractions. */
export interface EulerVaultInfo {
  readonly address: Address
  readonly name: string
  readonly symbol: string
  readonly asset: LendAsset
  readonly unitOfAccount: Address
  readonly uoaDecimals: number
  readonly uoaLabel: string
  /** The price of one whole token, in the unit of account. */
  readonly price: number | null
  readonly supplyApy: number | null
  readonly borrowApy: number | null
  readonly totalAssets: number
  readonly totalBorrowed: number
  readonly cash: number
  /** Infinity without a cap. */
  readonly supplyCap: number
  readonly borrowCap: number
  readonly governed: boolean
  readonly ltv: readonly { readonly vault: Address; readonly borrow: number; readonly liquidation: number }[]
  /** Without the lens, price, yields and caps are not known. */
  readonly lensOk: boolean
}

/** 840 is the dollar's number in ISO 4217. */
const USD_UNIT_OF_ACCOUNT = '0x0000000000000000000000000000000000000348'

const unitLabel = (unit: Address, symbol = '') =>
  unit === USD_UNIT_OF_ACCOUNT ? 'USD' : tokenSymbol(symbol) || 'UOA'
const fraction = (bps: bigint | number) => Number(bps) / 10_000

export function readEulerVault(address: Address, client: EvmClient): Promise<EulerVaultInfo> {
  return readThroughLens(address, client).catch(() => readDirectly(address, client))
}

async function readThroughLens(address: Address, client: EvmClient): Promise<EulerVaultInfo> {
  const info = await readContract(client, {
    abi: EULER_LENS_ABI,
    address: EULER_CONTRACTS.vaultLens,
    functionName: 'getVaultInfoFull',
    args: [address],
  })
  const asset = await ownAsset(client, {
    address: info.asset,
    symbol: tokenSymbol(info.assetSymbol),
    decimals: Number(info.assetDecimals),
  })
  const { decimals } = asset
  const uoaDecimals = Number(info.unitOfAccountDecimals)
  const whole = (raw: bigint) => displayNumber(raw, decimals)
  const cap = (raw: bigint) => (raw >= maxUint256 / 2n ? Infinity : whole(raw))
  const rates = info.irmInfo.queryFailure ? undefined : info.irmInfo.interestRateInfo[0]
  const { queryFailure, amountIn, amountOutMid } = info.liabilityPriceInfo
  const isPriced = !queryFailure && amountIn > 0n && amountOutMid > 0n
  return {
    address,
    name: tokenName(info.vaultName),
    symbol: tokenSymbol(info.vaultSymbol),
    asset,
    unitOfAccount: info.unitOfAccount,
    uoaDecimals,
    uoaLabel: unitLabel(info.unitOfAccount, info.unitOfAccountSymbol),
    price: isPriced ? displayNumber(amountOutMid, uoaDecimals) / whole(amountIn) : null,
    supplyApy: rates ? displayNumber(rates.supplyAPY, 27) : null,
    borrowApy: rates ? displayNumber(rates.borrowAPY, 27) : null,
    totalAssets: whole(info.totalAssets),
    totalBorrowed: whole(info.totalBorrowed),
    cash: whole(info.totalCash),
    supplyCap: cap(info.supplyCap),
    borrowCap: cap(info.borrowCap),
    governed: info.governorAdmin !== zeroAddress,
    ltv: info.collateralLTVInfo.map(({ collateral, borrowLTV, liquidationLTV }) => ({
      vault: collateral,
      borrow: fraction(borrowLTV),
      liquidation: fraction(liquidationLTV),
    })),
    lensOk: true,
  }
}

async function readDirectly(address: Address, client: EvmClient): Promise<EulerVaultInfo> {
  const vault = { abi: EULER_VAULT_ABI, address }
  const [token, name, symbol, unitOfAccount, total, borrowed, cash, governor, collaterals] =
    await Promise.all([
      readContract(client, { ...vault, functionName: 'asset' }),
      readContract(client, { ...vault, functionName: 'name' }).catch(() => 'Euler vault'),
      readContract(client, { ...vault, functionName: 'symbol' }).catch(() => 'eVault'),
      readContract(client, { ...vault, functionName: 'unitOfAccount' }),
      readContract(client, { ...vault, functionName: 'totalAssets' }),
      readContract(client, { ...vault, functionName: 'totalBorrows' }),
      readContract(client, { ...vault, functionName: 'cash' }),
      readContract(client, { ...vault, functionName: 'governorAdmin' }).catch(() => zeroAddress),
      readContract(client, { ...vault, functionName: 'LTVList' }).catch((): Address[] => []),
    ])
  const readLtv = async (collateral: Address) => {
    const [borrow, liquidation] = await Promise.all([
      readContract(client, { ...vault, functionName: 'LTVBorrow', args: [collateral] }),
      readContract(client, { ...vault, functionName: 'LTVLiquidation', args: [collateral] }),
    ])
    return { vault: collateral, borrow: fraction(borrow), liquidation: fraction(liquidation) }
  }
  const [asset, ltv] = await Promise.all([
    readAsset(client, token, '?'),
    Promise.all(collaterals.map(readLtv)),
  ])
  return {
    address,
    name: tokenName(name),
    symbol: tokenSymbol(symbol),
    asset,
    unitOfAccount,
    uoaDecimals: 18,
    uoaLabel: unitLabel(unitOfAccount),
    price: null,
    supplyApy: null,
    borrowApy: null,
    totalAssets: displayNumber(total, asset.decimals),
    totalBorrowed: displayNumber(borrowed, asset.decimals),
    cash: displayNumber(cash, asset.decimals),
    supplyCap: Infinity,
    borrowCap: Infinity,
    governed: governor !== zeroAddress,
    ltv,
    lensOk: false,
  }
}
