import type { Address, ReadContractReturnType } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { CURVANCE_CONTRACTS, type LendAsset } from '#config/deployment/lending.ts'
import { WHOLE_BPS } from '#defi/lending/markets/core/curvanceHealth.ts'
import { perSecondToApy } from '#defi/lending/markets/core/rates.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { ownAsset, readable } from '#defi/lending/markets/lendReads.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { tokenName, tokenSymbol } from '#portfolio/core/strangerText.ts'

import { CURVANCE_READER_ABI } from './curvanceAbi.ts'

export interface CurvanceToken {
  readonly cToken: Address
  readonly symbol: string
  readonly name: string
  readonly decimals: number
  readonly asset: LendAsset
  /** A fraction. */
  readonly collRatio: number
  /** In basis points. */
  readonly collReqSoft: number
  readonly canCollateralize: boolean
  readonly canMint: boolean
  readonly canBorrow: boolean
  readonly assetPrice: number
  readonly sharePrice: number
  readonly tvlUsd: number
  /** Whole tokens that can be borrowed or withdrawn now. */
  readonly liquidity: number
  readonly borrowApy: number
  readonly supplyApy: number
}

export interface CurvanceMarket {
  readonly address: Address
  readonly tokens: readonly CurvanceToken[]
  readonly tvlUsd: number
}

export const READER = { abi: CURVANCE_READER_ABI, address: CURVANCE_CONTRACTS.protocolViewer }

type StaticToken = ReadContractReturnType<typeof READER.abi, 'getStaticMarketData'>[number]['tokens'][number]
type DynamicToken = ReadContractReturnType<
  typeof READER.abi,
  'getDynamicMarketData'
>[number]['tokens'][number]

export const fromWad = (raw: bigint): number => displayNumber(raw, 18)

/** The markets with a listed token, largest first. */
export async function loadCurvanceMarkets(client: EvmClient = lendClient()): Promise<CurvanceMarket[]> {
  const [fixed, moving] = await Promise.all([
    readContract(client, { ...READER, functionName: 'getStaticMarketData' }),
    readContract(client, { ...READER, functionName: 'getDynamicMarketData' }),
  ])
  const states = new Map(moving.flatMap(({ tokens }) => tokens).map((token) => [token._address, token]))
  const markets = await Promise.all(
    fixed.map(async (market) => {
      const listed = market.tokens.flatMap((token) => {
        const state = states.get(token._address)
        return state && token.isListed ? [tokenOf(client, token, state)] : []
      })
      const tokens = await readable(listed)
      return { address: market._address, tokens, tvlUsd: tokens.reduce((sum, { tvlUsd }) => sum + tvlUsd, 0) }
    }),
  )
  return markets.filter(({ tokens }) => tokens.length > 0).toSorted((one, other) => other.tvlUsd - one.tvlUsd)
}

async function tokenOf(client: EvmClient, token: StaticToken, state: DynamicToken): Promise<CurvanceToken> {
  const { asset, decimals } = token
  const sharePrice = fromWad(state.sharePrice)
  return {
    cToken: token._address,
    symbol: tokenSymbol(token.symbol),
    name: tokenName(token.name),
    decimals,
    asset: await ownAsset(client, {
      address: asset._address,
      symbol: tokenSymbol(asset.symbol),
      decimals: asset.decimals,
    }),
    collRatio: Number(token.collRatio) / WHOLE_BPS,
    collReqSoft: Number(token.collReqSoft),
    canCollateralize: token.collRatio > 0n && token.collateralCap > 0n && !token.collateralizationPaused,
    canMint: !token.mintPaused,
    canBorrow: token.debtCap > 0n && !token.borrowPaused,
    assetPrice: fromWad(state.assetPrice),
    sharePrice,
    tvlUsd: displayNumber(state.totalSupply, decimals) * sharePrice,
    liquidity: displayNumber(state.liquidity, decimals),
    borrowApy: perSecondToApy(fromWad(state.borrowRate)),
    supplyApy: perSecondToApy(fromWad(state.supplyRate)),
  }
}
