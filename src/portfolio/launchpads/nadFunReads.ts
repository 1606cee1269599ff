// Each read gives null on any failure: a revert, an unknown token, a dead node.

import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { monadPublicClient } from '#chains/evm/monad.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import {
  NADFUN_CONFIG_ABI,
  NADFUN_CONTRACTS,
  NADFUN_V1_LENS_ABI,
  NADFUN_V2_CURVE_ABI,
  NADFUN_V2_ROUTER_ABI,
} from './core/nadFunContracts.ts'
import { NADFUN_DECIMALS, type NadFunCurve, type NadFunToken } from './core/nadFunToken.ts'

export interface NadFunQuote {
  /** The contract that executes the trade. */
  router: Hex
  /**
   * Above zero in whatever quoteNadFun gives, since it answers null for a quote of nothing.
   */
  amountOut: bigint
}

/**
 * The reserves and fees are the contract's raw integers; unlike the amounts of a curve they are
 * not passed through `whole`.
 */
export interface NadFunLaunchConfig {
  deployFee: bigint
  graduateFee: bigint
  virtualReserve: bigint
  virtualTokenReserve: bigint
  minTokenReserve: bigint
  curveFeeBps: number
  active: boolean
}

const { V1, V2, WMON } = NADFUN_CONTRACTS
const LENS = { address: V1.LENS, abi: NADFUN_V1_LENS_ABI }
const ROUTER = { address: V2.ROUTER, abi: NADFUN_V2_ROUTER_ABI }

/**
 * Gives a plain number, which suits display and ratios. Quotes stay bigint, because a trade needs
 * the exact amount.
 */
const whole = (raw: bigint) => displayNumber(raw, NADFUN_DECIMALS)

export function readNadFunCurve(
  { address, version, graduated }: Pick<NadFunToken, 'address' | 'version' | 'graduated'>,
  client: EvmClient = monadPublicClient(),
): Promise<NadFunCurve | null> {
  // This catch serves both readers: a failed getCurve or getProgress makes the whole curve null.
  // Failures that cost only one field are caught inside the readers. V1 has to be told `graduated`
  // by the caller, V2 reads it from the curve.
  return (version === 'V2' ? readV2(address, client) : readV1(address, graduated, client)).catch(() => null)
}

async function readV2(token: Hex, client: EvmClient): Promise<NadFunCurve | null> {
  const curve = await readContract(client, {
    address: V2.CURVE,
    abi: NADFUN_V2_CURVE_ABI,
    functionName: 'getCurve',
    args: [token],
  })
  // A mapping answers an unknown key with zeros.
  if (curve.token.toLowerCase() !== token.toLowerCase()) return null
  const { graduated, initialTokenReserve, virtualTokenReserve, minTokenReserve, quoteToken } = curve
  // With an initial reserve of 1000, a minimum of 200 and 600 there now, 800 are sellable, 400 are
  // sold and 400 are left, which is a progress of 50.
  const sellable = initialTokenReserve - minTokenReserve
  const sold = initialTokenReserve - virtualTokenReserve
  // Bigints go below zero, so a reserve at or under the minimum is taken as nothing left.
  const left = virtualTokenReserve > minTokenReserve ? virtualTokenReserve - minTokenReserve : 0n
  // Asked only while tokens are left on an open curve. If this second call fails, the field is
  // null and the rest of the curve is still given.
  const monToGraduate =
    graduated || left === 0n
      ? null
      : await readContract(client, {
          ...ROUTER,
          functionName: 'getAmountIn',
          args: [token, left, true],
        }).then(whole, () => null)
  // Without anything sellable there is no ratio to take, so progress is 1 for a graduated curve
  // and 0 for another.
  const progress = sellable > 0n ? Math.min(1, whole(sold) / whole(sellable)) : Number(graduated)
  return {
    version: 'V2',
    graduated,
    progressPct: progress * 100,
    availableTokens: whole(left),
    monToGraduate,
    quoteToken,
  }
}

async function readV1(token: Hex, graduated: boolean, client: EvmClient): Promise<NadFunCurve> {
  // Only getProgress is required. If availableBuyTokens fails, both amounts are 0, where V2 would
  // give null for monToGraduate.
  const [progressBps, [available, required]] = await Promise.all([
    readContract(client, { ...LENS, functionName: 'getProgress', args: [token] }),
    readContract(client, { ...LENS, functionName: 'availableBuyTokens', args: [token] }).catch(
      () => [0n, 0n] as const,
    ),
  ])
  // 5000 becomes 50 and 10000 becomes 100. The cap also lets the comparison with exactly 100 below
  // hold for larger answers.
  const progressPct = Math.min(100, Number(progressBps) / 100)
  return {
    version: 'V1',
    graduated: graduated || progressPct === 100,
    progressPct,
    availableTokens: whole(available),
    monToGraduate: whole(required),
    quoteToken: WMON,
  }
}

/** A buy quotes MON in and tokens out, a sell the reverse. */
export async function quoteNadFun(
  { address, version }: Pick<NadFunToken, 'address' | 'version'>,
  amountIn: bigint,
  isBuy: boolean,
  client: EvmClient = monadPublicClient(),
): Promise<NadFunQuote | null> {
  if (amountIn <= 0n) return null
  // Both versions take the same function name and arguments. `as const` keeps them literal, so
  // that viem can infer the type of the result.
  const call = { functionName: 'getAmountOut', args: [address, amountIn, isBuy] } as const
  try {
    // The V2 router answers with the amount alone, so its own address is put beside it. The V1
    // lens names the router together with the amount.
    const [router, amountOut] =
      version === 'V2'
        ? [V2.ROUTER, await readContract(client, { ...ROUTER, ...call })]
        : await readContract(client, { ...LENS, ...call })
    // A quote of nothing would become a trade without a minimum.
    return amountOut > 0n ? { router, amountOut } : null
  } catch {
    return null
  }
}

export async function readNadFunLaunchConfig(
  quoteToken: Hex = WMON,
  client: EvmClient = monadPublicClient(),
): Promise<NadFunLaunchConfig | null> {
  const config = await readContract(client, {
    address: V2.PROTOCOL_MANAGER,
    abi: NADFUN_CONFIG_ABI,
    functionName: 'getConfig',
    args: [quoteToken],
  }).catch(() => null)
  if (!config) return null
  const { deployFee, graduateFee, virtualReserve, virtualTokenReserve, minTokenReserve, active } = config
  const curveFeeBps = config.curveProtocolFeeRate
  return { deployFee, graduateFee, virtualReserve, virtualTokenReserve, minTokenReserve, curveFeeBps, active }
}
