// Callers check the amounts and names.

import { encodeAbiParameters, encodeFunctionData, isAddressEqual, type Log, parseEventLogs } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'
import {
  NADFUN_CONTRACTS,
  NADFUN_CREATE_ABI,
  NADFUN_V1_ROUTER_ABI,
  NADFUN_V2_ROUTER_ABI,
} from '#portfolio/launchpads/core/nadFunContracts.ts'
import type { NadFunToken } from '#portfolio/launchpads/core/nadFunToken.ts'

type Traded = Pick<NadFunToken, 'address' | 'version'>

/** Where a coin's creator fee goes. */
export type FeeSplit = keyof typeof NADFUN_CONTRACTS.V2.VAULTS

export interface NadFunLaunch {
  readonly name: string
  readonly symbol: string
  readonly tokenURI: string
  readonly creator: Hex
  /** The MON of the first buy. The transaction's value is this plus the deploy fee. */
  readonly buyQuoteAmount: bigint
  readonly salt: Hex
  readonly feeSplit?: FeeSplit
  readonly deadline?: bigint
}

const { V2, WMON } = NADFUN_CONTRACTS
const CREATOR_FEE_BPS = 100

const inTenMinutes = () => BigInt(Math.floor(Date.now() / 1000) + 600)

export function nadFunBuyData(token: Traded, amountOutMin: bigint, to: Hex, deadline = inTenMinutes()): Hex {
  const args = [{ amountOutMin, token: token.address, to, deadline }] as const
  return token.version === 'V2'
    ? encodeFunctionData({ abi: NADFUN_V2_ROUTER_ABI, functionName: 'buyWithNative', args })
    : encodeFunctionData({ abi: NADFUN_V1_ROUTER_ABI, functionName: 'buy', args })
}

export function nadFunSellData(
  token: Traded,
  amountIn: bigint,
  amountOutMin: bigint,
  to: Hex,
  deadline = inTenMinutes(),
): Hex {
  const args = [{ amountIn, amountOutMin, token: token.address, to, deadline }] as const
  return token.version === 'V2'
    ? encodeFunctionData({ abi: NADFUN_V2_ROUTER_ABI, functionName: 'sellToNative', args })
    : encodeFunctionData({ abi: NADFUN_V1_ROUTER_ABI, functionName: 'sell', args })
}

/** For the V2 router. */
export function nadFunLaunchData(launch: NadFunLaunch): Hex {
  const { creator, feeSplit = 'creator', deadline = inTenMinutes(), ...coin } = launch
  const setupData = feeSplit === 'creator' ? encodeAbiParameters([{ type: 'address' }], [creator]) : '0x'
  const vaults = [{ vault: V2.VAULTS[feeSplit], bps: 10_000, setupData }] as const
  return encodeFunctionData({
    abi: NADFUN_CREATE_ABI,
    functionName: 'createWithNative',
    args: [{ ...coin, quoteToken: WMON, creatorFeeRate: CREATOR_FEE_BPS, vaults, dexType: 0, deadline }],
  })
}

/** The new token in a launch's receipt. Any contract can log a `Create`, so only the launchpad's own count. */
export function nadFunLaunchedToken(logs: readonly Log[]): Hex | null {
  const own = logs.filter(({ address }) => [V2.ROUTER, V2.CURVE].some((one) => isAddressEqual(one, address)))
  return parseEventLogs({ abi: NADFUN_CREATE_ABI, eventName: 'Create', logs: own })[0]?.args.token ?? null
}
