export interface NearToken {
  readonly contractId: string
  readonly symbol: string
  readonly decimals: number
}

export const WRAP_NEAR = 'wrap.near'
export const NEAR_USDC = '17208628f84f5d6ad33f0da3bbbeb27ffcb398eac501a31bd6ad2011e36133a1'
export const NEAR_USDT = 'usdt.tether-token.near'

export const NEAR_TOKENS: readonly (NearToken & { readonly name: string })[] = [
  { contractId: NEAR_USDC, symbol: 'USDC', decimals: 6, name: 'USD Coin' },
  { contractId: NEAR_USDT, symbol: 'USDT', decimals: 6, name: 'Tether USD' },
  { contractId: WRAP_NEAR, symbol: 'wNEAR', decimals: 24, name: 'Wrapped NEAR' },
  { contractId: 'meta-pool.near', symbol: 'stNEAR', decimals: 24, name: 'Staked NEAR (Meta Pool)' },
]

export function isBuiltInNearToken(id: string): boolean {
  return NEAR_TOKENS.some(({ contractId }) => contractId === id)
}
