import type { Address } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import type { LoopMarketRef } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'

import { EULER_LOOP_ABI } from './loopAbis.ts'
import type { LoopPosition } from './readLoopPosition.ts'
import { previewOf } from './tokenReads.ts'

type OnEuler = Extract<LoopPosition, { adapter: 'euler' }>

/** In the unit of account that the debt vault's oracle uses. `base` is a token or a vault, whose shares are meant. */
export const eulerValue = (
  client: EvmClient,
  { oracle: address, unitOfAccount }: OnEuler,
  amount: bigint,
  base: Address,
): Promise<bigint> =>
  readContract(client, {
    abi: EULER_LOOP_ABI,
    address,
    functionName: 'getQuote',
    args: [amount, base, unitOfAccount],
  })

/** What the market's own oracle makes of an amount of each token, in one unit. */
export async function readOracleValues(
  client: EvmClient,
  ref: LoopMarketRef,
  position: LoopPosition,
  { debt, collateral }: { readonly debt: bigint; readonly collateral: bigint },
): Promise<{ debt: bigint; collateral: bigint }> {
  if (position.adapter === 'morpho') return { debt, collateral: (collateral * position.price) / 10n ** 36n }
  if (ref.adapter !== 'euler') throw new Error('The position is of another market')
  const shares = await previewOf(client, ref.collateralVault, 'previewDeposit', collateral)
  const [debtValue, collateralValue] = await Promise.all([
    eulerValue(client, position, debt, ref.debtToken),
    eulerValue(client, position, shares, ref.collateralVault),
  ])
  return { debt: debtValue, collateral: collateralValue }
}
