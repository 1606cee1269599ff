import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'

export type NativeChain = 'sui' | 'tron' | 'osmosis' | 'aptos' | 'ton'

export interface NativeCoin {
  /** As the chain's router names it. */
  readonly id: string
  readonly symbol: string
  readonly name: string
  readonly decimals: number
}

export interface NativePair {
  readonly native: NativeCoin
  readonly outputs: readonly [NativeCoin, ...NativeCoin[]]
}

const usdc = (id: string): NativeCoin => ({ id, symbol: 'USDC', name: 'USD Coin', decimals: 6 })
const usdt = (id: string): NativeCoin => ({ id, symbol: 'USDT', name: 'Tether USD', decimals: 6 })

export const NATIVE_SWAP_PAIRS: Readonly<Record<NativeChain, NativePair>> = {
  sui: {
    native: { id: '0x2::sui::SUI', symbol: 'SUI', name: 'Sui', decimals: 9 },
    outputs: [usdc('0xdba34672e30cb065b1f93e3ab55318768fd6fef66c15942c9f7cb846e2f900e7::usdc::USDC')],
  },
  tron: {
    native: { id: 'T9yD14Nj9j7xAB4dbGeiX9h8unkKHxuWwb', symbol: 'TRX', name: 'Tron', decimals: 6 },
    outputs: [usdt('TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t')],
  },
  osmosis: {
    native: { id: 'uosmo', symbol: 'OSMO', name: 'Osmosis', decimals: 6 },
    outputs: [usdc('ibc/D189335C6E4A68B513C10AB227BF1C1D38C746766278BA3EEB4FB14124F1D858')],
  },
  aptos: {
    native: { id: '0x1::aptos_coin::AptosCoin', symbol: 'APT', name: 'Aptos', decimals: 8 },
    outputs: [usdc('0xbae207659db88bea0cbead6da0ed00aac12edcdda169e591cd41c94180b46f3b')],
  },
  ton: {
    native: { id: 'TON', symbol: 'TON', name: 'Toncoin', decimals: 9 },
    outputs: [usdt('EQCxE6mUtQJKFnGfaROTKOt1lZbDiiX1kCixRv7Nw2Id_sDs')],
  },
}

export const NATIVE_ROUTER_NAMES: Readonly<Record<NativeChain, string>> = {
  sui: 'Aftermath',
  tron: 'Relay',
  osmosis: 'Skip',
  aptos: 'Panora',
  ton: 'STON.fi',
}

/** Whole coins that are kept back for network fees. */
export const NATIVE_GAS_RESERVE: Readonly<Record<NativeChain, number>> = {
  sui: 0.11,
  tron: 32,
  osmosis: 0.1,
  aptos: 0.05,
  ton: 0.4,
}

/** In whole TRX, what a swap on Tron may burn. Hardly any needs more than what is kept back. */
export const TRON_MOST_FEE = 150

/** The most that can be swapped, in base units. */
export function nativeSwapSpendable(chain: NativeChain, balanceRaw: bigint): bigint {
  const reserve = scaleDecimal(NATIVE_GAS_RESERVE[chain], NATIVE_SWAP_PAIRS[chain].native.decimals)
  return balanceRaw > reserve ? balanceRaw - reserve : 0n
}
