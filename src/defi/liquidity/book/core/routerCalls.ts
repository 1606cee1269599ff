/*
 * Turns a deposit or a removal plan into a transaction for the router, without sending it or
 * reading the chain. Both builders choose between the plain and the native function, and the
 * native one changes the value sent or the order of arguments. Minimums and bin slippage come from
 * the bin arithmetic, so deposits and removals share one tolerance.
 */
import { type Address, encodeFunctionData, type Hex, isAddressEqual } from 'viem'

import { LB_ROUTER, WMON_ADDRESS } from '#config/deployment/liquidity.ts'

import {
  binDistribution,
  idSlippageBins,
  LB_SLIPPAGE_BPS,
  minAfterSlippage,
  type RemovalPlan,
} from './binMath.ts'
import { LB_ROUTER_ABI as abi } from './lbAbi.ts'

export type LbSide = 'x' | 'y'

export interface LbPair {
  readonly tokenX: Address
  readonly tokenY: Address
  readonly binStep: number
}

interface RouterCall {
  readonly to: Address
  readonly data: Hex
  /**
   * In wei. Zero unless a deposit pays one side in the coin.
   */
  readonly value: bigint
}

interface Order {
  readonly owner: Address
  readonly deadline: bigint
}

interface Deposit extends Order {
  readonly activeId: number
  readonly amountX: bigint
  readonly amountY: bigint
  readonly width: number
}

/**
 * Compares without regard to letter case. Undefined means that the pair doesn't hold the token.
 */
export function sideOf({ tokenX, tokenY }: LbPair, token: Address): LbSide | undefined {
  if (isAddressEqual(tokenX, token)) return 'x'
  return isAddressEqual(tokenY, token) ? 'y' : undefined
}

/** `nativeSide` is paid in the coin itself. */
export function addLiquidityCall(pair: LbPair, deposit: Deposit, nativeSide: LbSide | undefined): RouterCall {
  const functionName = nativeSide ? 'addLiquidityNATIVE' : 'addLiquidity'
  const data = encodeFunctionData({ abi, functionName, args: [buildLiquidityParameters(pair, deposit)] })
  // The value has to equal that side's amount in the parameters, as the router takes the coin from
  // it.
  const value = nativeSide ? deposit[nativeSide === 'x' ? 'amountX' : 'amountY'] : 0n
  return { to: LB_ROUTER, data, value }
}

/**
 * A side with a zero amount gets no bins of its own, and two zero amounts make binDistribution
 * throw. The active id must be a recent one: at step 25 the tolerance is 4 bins either way.
 */
function buildLiquidityParameters(
  { tokenX, tokenY, binStep }: LbPair,
  { activeId, amountX, amountY, width, owner, deadline }: Deposit,
) {
  return {
    tokenX,
    tokenY,
    binStep: BigInt(binStep),
    amountX,
    amountY,
    amountXMin: minAfterSlippage(amountX),
    amountYMin: minAfterSlippage(amountY),
    activeIdDesired: BigInt(activeId),
    idSlippage: BigInt(idSlippageBins(LB_SLIPPAGE_BPS / 10_000, binStep)),
    ...binDistribution(width, amountX > 0n, amountY > 0n),
    to: owner,
    refundTo: owner,
    deadline,
  }
}

export function removeLiquidityCall(
  pair: LbPair,
  { ids, amounts, amountXMin, amountYMin }: RemovalPlan,
  { owner, deadline, receiveNative }: Order & { readonly receiveNative: boolean },
): RouterCall {
  const { tokenX, tokenY, binStep } = pair
  // When neither token is WMON this is undefined, and the removal pays out both tokens as they
  // are.
  const nativeSide = receiveNative ? sideOf(pair, WMON_ADDRESS) : undefined
  const rest = [ids, amounts, owner, deadline] as const
  // The native function wants the other token's minimum before the coin's. With WMON as X and
  // minimums of 990 X and 1,980 Y, this gives Y, 1,980, 990.
  const [token, tokenMin, nativeMin] =
    nativeSide === 'x' ? [tokenY, amountYMin, amountXMin] : [tokenX, amountXMin, amountYMin]
  const data = nativeSide
    ? encodeFunctionData({
        abi,
        functionName: 'removeLiquidityNATIVE',
        args: [token, binStep, tokenMin, nativeMin, ...rest],
      })
    : encodeFunctionData({
        abi,
        functionName: 'removeLiquidity',
        args: [tokenX, tokenY, binStep, amountXMin, amountYMin, ...rest],
      })
  return { to: LB_ROUTER, data, value: 0n }
}
