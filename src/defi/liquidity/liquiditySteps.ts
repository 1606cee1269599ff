import { type Address, getAddress, zeroAddress } from 'viem'

import { nowSeconds } from '#chains/evm/nowSeconds.ts'
import type { CallOptions } from '#chains/evm/sendCall.ts'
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

interface Part {
  readonly currency: Address
  readonly symbol: string
  readonly decimals: number
  readonly amount: bigint
}

/** Enters a deposit into the list of payments, which names one coin for each: the first that goes in. */
export function paidIntoPool(pool: Address, parts: readonly Part[]): Pick<CallOptions, 'record'> {
  const part = parts.find(({ amount }) => amount > 0n)
  if (!part) return {}
  const { currency, symbol, decimals, amount } = part
  const coin = { address: currency === zeroAddress ? 'native' : currency, symbol }
  return { record: { to: pool, coin, amount: displayNumber(amount, decimals), use: 'deposit' } }
}
