/*
 * Reads from the chain how much of a launchpad token's curve is sold and what must still be paid
 * in before it graduates. The token's version picks the path: V2 takes one curve struct and then
 * asks a router what the rest costs, while any other version puts two questions to a lens at once.
 * A failure of the main call on either path leaves the caller with undefined.
 */
import { parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { launchpads } from '#config/deployment/launchpads.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'

import type { NadFunToken } from './nadFun.ts'

/** How far a token is from a pool of its own. */
export interface NadFunCurve {
  graduated: boolean
  /** 0 to 100. */
  progressPct: number
  /** What still has to come in; null when that isn't known. */
  monToGraduate: number | null
}

const V1_LENS = parseAbi([
  'function getProgress(address token) view returns (uint256)',
  'function availableBuyTokens(address token) view returns (uint256 availableBuyToken, uint256 requiredMonAmount)',
])
const V2_CURVE = parseAbi([
  'struct Curve { address token; address creator; address quoteToken; uint256 virtualQuoteReserve; uint256 virtualTokenReserve; uint256 k; uint256 minTokenReserve; uint256 initialQuoteReserve; uint256 initialTokenReserve; uint64 createdAt; bool graduated; uint16 creatorFeeRate; uint8 version; uint8 dexType; address pair; }',
  'function getCurve(address token) view returns (Curve)',
])
const V2_ROUTER = parseAbi([
  'function getAmountIn(address token, uint256 amountOut, bool isBuy) view returns (uint256)',
])

/** Nothing when the launchpad's contracts don't answer. */
export async function readNadFunCurve(
  token: Pick<NadFunToken, 'address' | 'version' | 'graduated'>,
  client: EvmClient,
): Promise<NadFunCurve | undefined> {
  const address = token.address as Hex
  try {
    // The await has to stay inside the try: a bare return of the promise would let its rejection
    // past the catch.
    return await (token.version === 'V2' ? readV2(address, client) : readV1(address, token.graduated, client))
  } catch {
    return undefined
  }
}

async function readV2(token: Hex, client: EvmClient): Promise<NadFunCurve> {
  const { v2Curve, v2Router } = launchpads.nadFunContracts
  const curve = await readContract(client, {
    address: contractAt(v2Curve),
    abi: V2_CURVE,
    functionName: 'getCurve',
    args: [token],
  })
  const { graduated, initialTokenReserve, virtualTokenReserve, minTokenReserve } = curve
  // With 1000 tokens at the start, a floor of 200 and 600 now, 800 are sellable, 400 are sold and
  // 400 are left, which makes 50 percent.
  const sellable = initialTokenReserve - minTokenReserve
  const sold = initialTokenReserve - virtualTokenReserve
  const left = virtualTokenReserve - minTokenReserve
  // The router is asked only while something is left to buy. If it fails, just the amount becomes
  // null and the progress is still told.
  const toPay =
    graduated || left <= 0n
      ? null
      : await readContract(client, {
          address: contractAt(v2Router),
          abi: V2_ROUTER,
          functionName: 'getAmountIn',
          args: [token, left, true],
        }).catch(() => null)
  // Multiplying before the bigint division keeps four decimals of a percent: 400 of 800 gives
  // 500,000, then 50. With nothing sellable the division is skipped, as dividing by 0n throws.
  return {
    graduated,
    progressPct:
      sellable > 0n ? Math.min(100, Number((sold * 1_000_000n) / sellable) / 10_000) : graduated ? 100 : 0,
    monToGraduate: toPay === null ? null : displayNumber(toPay, 18),
  }
}

async function readV1(token: Hex, graduated: boolean, client: EvmClient): Promise<NadFunCurve> {
  const lens = { address: contractAt(launchpads.nadFunContracts.v1Lens), abi: V1_LENS }
  const [progress, [, required]] = await Promise.all([
    readContract(client, { ...lens, functionName: 'getProgress', args: [token] }),
    readContract(client, { ...lens, functionName: 'availableBuyTokens', args: [token] }).catch(() => [
      0n,
      0n,
    ]),
  ])
  // The lens's 10,000 is a full curve, so 4,250 reads as 42.5.
  const progressPct = Math.min(100, Number(progress) / 100)
  return {
    graduated: graduated || progressPct === 100,
    progressPct,
    monToGraduate: displayNumber(required ?? 0n, 18),
  }
}

function contractAt(address: string): Hex {
  if (!isHex(address)) throw new Error('The launchpad has no known contract.')
  return address
}
