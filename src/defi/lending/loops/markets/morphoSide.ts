import { type Address, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import type { EvmClient } from '#chains/evm/evmClient.ts'
import { morphoDebtNow, morphoHealth, morphoMarketId } from '#defi/lending/loops/core/plan/morphoMaths.ts'
import { badMarket } from '#defi/lending/loops/core/plan/PlanError.ts'
import type { MorphoRef } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import { unlessRefused } from '#defi/liquidity/unlessRefused.ts'

import { MORPHO_ABI as abi } from './loopAbis.ts'

/** Borrow shares and collateral. */
export async function morphoHoldings(client: EvmClient, owner: Address, { morpho, id }: MorphoRef) {
  const [, borrowShares, collateral] = await readContract(client, {
    abi,
    address: morpho,
    functionName: 'position',
    args: [id, owner],
  })
  return [borrowShares, collateral] as const
}

export const isMorphoAuthorized = (client: EvmClient, owner: Address, { morpho, router }: MorphoRef) =>
  readContract(client, { abi, address: morpho, functionName: 'isAuthorized', args: [owner, router] })

export async function readMorphoSide(
  client: EvmClient,
  owner: Address,
  ref: MorphoRef,
  chainTime: Promise<bigint>,
) {
  const { morpho: address, id, params } = ref
  const [[borrowShares, collateral], market, authorized, known, price] = await Promise.all([
    morphoHoldings(client, owner, ref),
    readContract(client, { abi, address, functionName: 'market', args: [id] }),
    isMorphoAuthorized(client, owner, ref),
    readContract(client, { abi, address, functionName: 'idToMarketParams', args: [id] }),
    // A loop closes without a price, and none is opened.
    unlessRefused(readContract(client, { abi, address: params.oracle, functionName: 'price' }), 0n),
  ])
  const { totalSupplyAssets, totalBorrowAssets, totalBorrowShares, lastUpdate } = market
  if (lastUpdate === 0n || morphoMarketId(known) !== id)
    throw badMarket('it is not the market Morpho has under this id')
  const ratePerSecond =
    params.irm === zeroAddress
      ? 0n
      : await readContract(client, {
          abi,
          address: params.irm,
          functionName: 'borrowRateView',
          args: [params, market],
        })
  const loan = { borrowShares, totalBorrowAssets, totalBorrowShares, ratePerSecond }
  const debt = morphoDebtNow(loan, (await chainTime) - lastUpdate)
  return {
    adapter: 'morpho',
    collateral,
    debt,
    healthFactor: price > 0n ? morphoHealth(collateral, debt, price, params.lltv) : undefined,
    authorized,
    borrowLiquidity: totalSupplyAssets > totalBorrowAssets ? totalSupplyAssets - totalBorrowAssets : 0n,
    ...loan,
    price,
    lltv: params.lltv,
    lastUpdate,
  } as const
}
