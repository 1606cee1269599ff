export interface Mint {
  symbol: string
  name: string
  address: string
  decimals: number
  program: 'token' | 'token-2022'
  /** It still trades on the launchpad where it began, and has no pool. */
  onCurve?: true
}

/** Tokens of the local Solana, at their real mints. */
export const MINTS: readonly Mint[] = [
  {
    symbol: 'USDC',
    name: 'USD Coin',
    address: 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v',
    decimals: 6,
    program: 'token',
  },
  {
    symbol: 'USDT',
    name: 'Tether USD',
    address: 'Es9vMFrzaCERmJfrF4H2FYD4KCoNkY11McCe8BenwNYB',
    decimals: 6,
    program: 'token',
  },
  {
    symbol: 'PYUSD',
    name: 'PayPal USD',
    address: '2b1kV6DkPAnxd5ixfnxCpjxmKwqjjaYmCZfHsFu24GXo',
    decimals: 6,
    program: 'token-2022',
  },
  {
    symbol: 'USDS',
    name: 'USDS Stablecoin',
    address: 'USDSwr9ApdHk5bvJKMjzff41FfuX8bSxdKcR81vTwcA',
    decimals: 6,
    program: 'token',
  },
  {
    symbol: 'JitoSOL',
    name: 'Jito Staked SOL',
    address: 'J1toso1uCk3RLmjorhTtrVwY9HJ7X8V9yYac6Y7kGCPn',
    decimals: 9,
    program: 'token',
  },
  {
    symbol: 'mSOL',
    name: 'Marinade staked SOL',
    address: 'mSoLzYCxHdYgdzU16g5QSh3i5K3z3KZK7ytfqcJm7So',
    decimals: 9,
    program: 'token',
  },
  {
    symbol: 'INF',
    name: 'Infinity',
    address: '5oVNBeEEQvYi1cX3ir8Dx5n1P7pdxydbGF2X4TxVusJm',
    decimals: 9,
    program: 'token',
  },
  {
    symbol: 'EMBER',
    name: 'Ember',
    address: 'EfmWwPskMCtNdt9GwtqZTnxFgJMRgndmEB9u74g7pump',
    decimals: 6,
    program: 'token',
    onCurve: true,
  },
  {
    symbol: 'AAPLx',
    name: 'Apple xStock',
    address: 'XsbEhLAtcf6HdfpFZ5xEMdqW8nfAvcsP5bdudRLJzJp',
    decimals: 8,
    program: 'token-2022',
  },
  {
    symbol: 'TSLAx',
    name: 'Tesla xStock',
    address: 'XsDoVfqeBukxuZHWhdvWHBhgEHjGNst4MLodqsJHzoB',
    decimals: 8,
    program: 'token-2022',
  },
  {
    symbol: 'NFLXx',
    name: 'Netflix xStock',
    address: 'XsEH7wWfJJu2ZT3UCFeVfALnVA6CP5ur7Ee11KmzVpL',
    decimals: 8,
    program: 'token-2022',
  },
]
