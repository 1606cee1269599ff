export type SwapChain = 'sui' | 'aptos' | 'ton' | 'osmosis'

export interface SwapOutputToken {
  readonly chain: SwapChain
  readonly symbol: string
  readonly name: string
  /** Sui's coin type, Aptos's metadata address, TON's jetton master or Osmosis's denom. */
  readonly identifier: string
  readonly decimals: number
}

const USDC = { symbol: 'USDC', name: 'USD Coin', decimals: 6 }
const USDT = { symbol: 'USDT', name: 'Tether USD', decimals: 6 }

/** The one stablecoin of each chain that its own swaps pay out. */
export const SWAP_OUTPUT_TOKENS: readonly SwapOutputToken[] = [
  {
    chain: 'sui',
    ...USDC,
    identifier: '0xdba34672e30cb065b1f93e3ab55318768fd6fef66c15942c9f7cb846e2f900e7::usdc::USDC',
  },
  {
    chain: 'aptos',
    ...USDC,
    identifier: '0xbae207659db88bea0cbead6da0ed00aac12edcdda169e591cd41c94180b46f3b',
  },
  { chain: 'ton', ...USDT, identifier: 'EQCxE6mUtQJKFnGfaROTKOt1lZbDiiX1kCixRv7Nw2Id_sDs' },
  {
    chain: 'osmosis',
    ...USDC,
    identifier: 'ibc/D189335C6E4A68B513C10AB227BF1C1D38C746766278BA3EEB4FB14124F1D858',
  },
]
