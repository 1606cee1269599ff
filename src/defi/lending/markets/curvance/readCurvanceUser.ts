import type { Address, ReadContractReturnType } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import {
  type CurvanceHealth,
  softCollateralUsd,
  WHOLE_BPS,
} from '#defi/lending/markets/core/curvanceHealth.ts'
import { healthFactorFromRaw } from '#defi/lending/markets/core/health.ts'
import { lendClient } from '#defi/lending/markets/lendChain.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import {
  type CurvanceMarket,
  type CurvanceToken,
  fromWad,
  loadCurvanceMarkets,
  READER,
} from './loadCurvanceMarkets.ts'

/** Numbers are whole tokens of the asset. Of all `shares`, some are `posted` as collateral and the rest is lent. */
export interface CurvanceTokenPosition {
  readonly token: CurvanceToken
  readonly shares: bigint
  readonly posted: bigint
  readonly assets: number
  readonly postedAssets: number
  readonly lentAssets: number
  readonly debt: number
  readonly wallet: number
  readonly lentRaw: bigint
  readonly debtRaw: bigint
  readonly walletRaw: bigint
}

export interface CurvanceMarketPosition {
  readonly health: CurvanceHealth
  /** The debt at which the posted collateral would begin to be liquidated. */
  readonly softUsdNoDebt: number
  readonly tokens: ReadonlyMap<Address, CurvanceTokenPosition>
}

export interface CurvanceUserState {
  readonly auctionBufferBps: number
  readonly markets: ReadonlyMap<Address, CurvanceMarketPosition>
}

type UserMarket = ReadContractReturnType<typeof READER.abi, 'getUserData'>['markets'][number]

/** A constant of the reader. */
let auctionBuffer: Promise<number> | undefined

/** `user` is missing when only the markets could be read. */
export async function readCurvance(owner: Address, client: EvmClient = lendClient()) {
  const listed = loadCurvanceMarkets(client)
  const [markets, user] = await Promise.all([
    listed,
    readCurvanceUser(owner, listed, client).catch(() => undefined),
  ])
  return { markets, user }
}

async function readCurvanceUser(
  owner: Address,
  listed: Promise<readonly CurvanceMarket[]>,
  client: EvmClient,
): Promise<CurvanceUserState> {
  auctionBuffer ??= readContract(client, { ...READER, functionName: 'AUCTION_BUFFER' }).then(
    (bps) => Number(bps) || WHOLE_BPS,
    () => WHOLE_BPS,
  )
  const [auctionBufferBps, user, markets] = await Promise.all([
    auctionBuffer,
    readContract(client, { ...READER, functionName: 'getUserData', args: [owner] }),
    listed,
  ])
  const positions = user.markets.flatMap((held) => {
    const market = markets.find(({ address }) => address === held._address)
    return market ? [[market.address, marketPosition(market, held, auctionBufferBps)] as const] : []
  })
  return { auctionBufferBps, markets: new Map(positions) }
}

function marketPosition(market: CurvanceMarket, held: UserMarket, bufferBps: number): CurvanceMarketPosition {
  const tokens = held.tokens.flatMap((one) => {
    const token = market.tokens.find(({ cToken }) => cToken === one._address)
    return token ? [tokenPosition(token, one)] : []
  })
  return {
    health: {
      collateralUsd: fromWad(held.collateral),
      maxDebtUsd: fromWad(held.maxDebt),
      debtUsd: fromWad(held.debt),
      healthFactor: healthFactorFromRaw(held.positionHealth),
      cooldownUntil: Number(held.cooldown),
    },
    softUsdNoDebt: tokens.reduce(
      (sum, { token, postedAssets }) =>
        sum + softCollateralUsd(postedAssets * token.assetPrice, token.collReqSoft, bufferBps),
      0,
    ),
    tokens: new Map(tokens.map((one) => [one.token.cToken, one])),
  }
}

function tokenPosition(token: CurvanceToken, held: UserMarket['tokens'][number]): CurvanceTokenPosition {
  const { userShareBalance: shares, userCollateral: posted, userAssetBalance: assets } = held
  const lentRaw = shares > posted ? (assets * (shares - posted)) / shares : 0n
  const whole = (raw: bigint) => displayNumber(raw, token.decimals)
  return {
    token,
    shares,
    posted,
    assets: whole(assets),
    postedAssets: whole(assets - lentRaw),
    lentAssets: whole(lentRaw),
    debt: whole(held.userDebt),
    wallet: displayNumber(held.userUnderlyingBalance, token.asset.decimals),
    lentRaw,
    debtRaw: held.userDebt,
    walletRaw: held.userUnderlyingBalance,
  }
}
