export interface TronToken {
  readonly contract: string
  readonly symbol: string
  readonly name: string
  readonly decimals: number
  /** Worth a dollar. */
  readonly stable?: true
  readonly coingeckoId?: string
}

export const TRON_TOKENS: readonly TronToken[] = [
  {
    contract: 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t',
    symbol: 'USDT',
    name: 'Tether USD',
    decimals: 6,
    stable: true,
  },
  {
    contract: 'TEkxiTehnzSmSe2XqrBj4w32RUN966rdz8',
    symbol: 'USDC',
    name: 'USD Coin',
    decimals: 6,
    stable: true,
  },
  {
    contract: 'TCFLL5dx5ZJdKnWuesXxi1VPwjLVmWZZy9',
    symbol: 'JST',
    name: 'JUST',
    decimals: 18,
    coingeckoId: 'just',
  },
  {
    contract: 'TSSMHYeV2uE9qYH95DqyoCuNCzEL1NvU3S',
    symbol: 'SUN',
    name: 'SUN',
    decimals: 18,
    coingeckoId: 'sun-token',
  },
  {
    contract: 'TAFjULxiVgT4qWk6UZwjqwZXTSaGaqnVp4',
    symbol: 'BTT',
    name: 'BitTorrent',
    decimals: 18,
    coingeckoId: 'bittorrent',
  },
]
