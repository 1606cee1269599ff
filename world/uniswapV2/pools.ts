import type { Address } from 'viem'

export interface Venue {
  factory: Address
  router: Address
  wrapped: string
  /** Two symbols of `evm/tokens.ts`, and the dollars on each side. */
  pools: readonly (readonly [string, string, number])[]
}

/** Every token is at most two pools from the wrapped coin. ZELVAR's pool is thin, for trades that move the price. */
export const VENUES: Readonly<Record<string, Venue>> = {
  monad: {
    factory: '0x182a927119D56008d921126764bF884221b10f59',
    router: '0x4B2ab38DBF28D31D467aA8993f6c2585981D6804',
    wrapped: 'WMON',
    pools: [
      ['WMON', 'USDC', 5_000_000],
      ['WMON', 'WETH', 2_000_000],
      ['WMON', 'WBTC', 2_000_000],
      ['WMON', 'ZELVAR', 50_000],
      ['USDC', 'AUSD', 5_000_000],
      ['USDC', 'USDT0', 5_000_000],
    ],
  },
  ethereum: {
    factory: '0x5C69bEe701ef814a2B6a3EDD4B1652CB9cc5aA6f',
    router: '0x7a250d5630B4cF539739dF2C5dAcb4c659F2488D',
    wrapped: 'WETH',
    pools: [
      ['WETH', 'USDC', 20_000_000],
      ['WETH', 'USDT', 10_000_000],
      ['WETH', 'DAI', 5_000_000],
      ['WETH', 'WBTC', 10_000_000],
    ],
  },
  base: {
    factory: '0x8909Dc15e40173Ff4699343b6eB8132c65e18eC6',
    router: '0xBE6D8f0d05cC4be24d5167a3eF062215bE6D18a5',
    wrapped: 'WETH',
    pools: [
      ['WETH', 'USDC', 5_000_000],
      ['WETH', 'DAI', 1_000_000],
      ['USDC', 'USDT', 2_000_000],
    ],
  },
}
