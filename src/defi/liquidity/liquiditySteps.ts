import { type Address, getAddress, zeroAddress } from 'viem'

import { nowSeconds } from '#chains/evm/nowSeconds.ts'
import type { CallOptions } from '#chains/evm/sendCall.ts'
import { givenBack } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Lender, LendOutcome, LendStep } from '#defi/lending/markets/sendLendTx.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

/** Who provides liquidity: sender, owner and receiver at once. */
export type Provider = Lender
export type LiquidityStep = LendStep
export type LiquidityOutcome = LendOutcome

const DEADLINE_SECONDS = 1200

export const freshDeadline = async (chain: ChainDescriptor): Promise<bigint> =>
  BigInt((await nowSeconds(chain)) + DEADLINE_SECONDS)

export const ownerOf = ({ account }: Pick<Provider, 'account'>): Address => getAddress(account.evmAddress)

interface PoolCoin {
  readonly currency: Address
  readonly symbol: string
  readonly decimals: number
}

interface Part extends PoolCoin {
  readonly amount: bigint
}

const coinOf = ({ currency, symbol, decimals }: PoolCoin) => ({
  address: currency === zeroAddress ? 'native' : currency,
  symbol,
  decimals,
})

/** Enters a deposit into the list of payments. */
export function paidIntoPool(pool: Address, parts: readonly Part[]): Pick<CallOptions, 'record'> {
  const [first, other] = parts
    .filter(({ amount }) => amount > 0n)
    .map((part) => ({ ...coinOf(part), amount: displayNumber(part.amount, part.decimals) }))
  if (!first) return {}
  const { amount, ...coin } = first
  return { record: { to: pool, coin, amount, also: other, use: 'deposit' } }
}

/** Enters what a pool pays out. */
export const paidByPool = (pool: Address, [one, other]: readonly [PoolCoin, PoolCoin]) => ({
  record: givenBack(pool, coinOf(one), coinOf(other)),
})
