import { hostHas } from './backend.ts'
import { monadTokens } from './monadTokens.ts'
import { profile } from './profile.ts'

type Address = `0x${string}`

export interface DizedoruNetwork {
  /** Also the end of its hosts' names. */
  readonly id: 'monad' | 'base' | 'ethereum' | 'hood' | 'bsc' | 'arb' | 'avax'
  readonly label: string
  readonly nativeChainId: number
  /** Where the private balances are: a chain that only the service's proxy reaches. */
  readonly virtualChainId: number
  readonly nativeSymbol: string
  /** The network in the wallet's registry. */
  readonly zelvarChainId: string
  /** Whole coins that had better stay outside. */
  readonly reserveNative: number
  /** With the interface of Uniswap V2's router. */
  readonly swapRouter: Address
  readonly wrappedNative: Address
}

/** While it is empty, the pool isn't offered. */
export const dizedoruDomain = profile === 'local' && hostHas('/dizedoru') ? 'dizedoru.example' : ''

/** At the same address on every network. */
export const DIZEDORU_POOL: Address = '0xd64EF1417EB047ed0b54736a5a41F01178C391c6'

/** In the order of the screen's tabs. */
export const DIZEDORU_NETWORKS: readonly DizedoruNetwork[] = [
  {
    id: 'monad',
    label: 'Monad',
    nativeChainId: 143,
    virtualChainId: 43622,
    nativeSymbol: 'MON',
    zelvarChainId: 'monad',
    reserveNative: 10,
    swapRouter: '0x4B2ab38DBF28D31D467aA8993f6c2585981D6804',
    wrappedNative: monadTokens.WMON,
  },
  {
    id: 'base',
    label: 'Base',
    nativeChainId: 8453,
    virtualChainId: 43618,
    nativeSymbol: 'ETH',
    zelvarChainId: 'base',
    reserveNative: 0,
    swapRouter: '0xBE6D8f0d05cC4be24d5167a3eF062215bE6D18a5',
    wrappedNative: '0x4200000000000000000000000000000000000006',
  },
  {
    id: 'ethereum',
    label: 'Ethereum',
    nativeChainId: 1,
    virtualChainId: 43615,
    nativeSymbol: 'ETH',
    zelvarChainId: 'ethereum',
    reserveNative: 0,
    swapRouter: '0x7a250d5630B4cF539739dF2C5dAcb4c659F2488D',
    wrappedNative: '0xC02aaA39b223FE8D0A0e5C4F27eAD9083C756Cc2',
  },
  {
    id: 'hood',
    label: 'Robinhood Chain',
    nativeChainId: 4663,
    virtualChainId: 43620,
    nativeSymbol: 'ETH',
    zelvarChainId: 'robinhood',
    reserveNative: 0,
    swapRouter: '0xCaf681a66D020601342297493863E78C959E5cb2',
    wrappedNative: '0x0Bd7D308f8E1639FAb988df18A8011f41EAcAD73',
  },
  {
    id: 'bsc',
    label: 'BNB Chain',
    nativeChainId: 56,
    virtualChainId: 43619,
    nativeSymbol: 'BNB',
    zelvarChainId: 'bnb',
    reserveNative: 0,
    swapRouter: '0x10ED43C718714eb63d5aA57B78B54704E256024E',
    wrappedNative: '0xbb4CdB9CBd36B01bD1cBaEBF2De08d9173bc095c',
  },
  {
    id: 'arb',
    label: 'Arbitrum',
    nativeChainId: 42161,
    virtualChainId: 43623,
    nativeSymbol: 'ETH',
    zelvarChainId: 'arbitrum',
    reserveNative: 0,
    swapRouter: '0x4752ba5DBc23f44D87826276BF6Fd6b1C372aD24',
    wrappedNative: '0x82aF49447D8a07e3bd95BD0d56f35241523fBab1',
  },
  {
    id: 'avax',
    label: 'Avalanche',
    nativeChainId: 43114,
    virtualChainId: 43621,
    nativeSymbol: 'AVAX',
    zelvarChainId: 'avalanche',
    reserveNative: 0,
    swapRouter: '0x4752ba5DBc23f44D87826276BF6Fd6b1C372aD24',
    wrappedNative: '0xB31f66AA3C1e785363F0875A1B74E27b85FD66c7',
  },
]

/** Each network has its own proxy and its own deposit guard. */
export function dizedoruUrl(service: 'proxy' | 'guard', { id }: DizedoruNetwork): string {
  return `https://${service}${id === 'ethereum' ? '' : `-${id}`}.${dizedoruDomain}`
}
