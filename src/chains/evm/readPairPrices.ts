import { getAddress, parseAbi, zeroAddress } from 'viem'
import { readContract } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { pairPrice, type PairPrice } from '#core/chains/pairPrice.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { type EvmClient, evmClientOver } from './evmClient.ts'

const FACTORY = parseAbi(['function getPair(address tokenA, address tokenB) view returns (address pair)'])
const PAIR = parseAbi([
  'function getReserves() view returns (uint112 reserve0, uint112 reserve1, uint32 blockTimestampLast)',
  'function token0() view returns (address)',
])

export interface PairPriceQuery {
  /** Keeps the pools, one for each pair of tokens. */
  readonly factory: string
  readonly quote: string
  readonly quoteDecimals: number
  /** In whole quote tokens: prices of smaller pools are left out. */
  readonly minQuoteReserve: number
}

/** By token address in lower case. A token without a usable pool is left out. */
export async function readPairPrices(
  chain: ChainDescriptor,
  tokens: readonly { readonly address: string; readonly decimals: number }[],
  query: PairPriceQuery,
  fetch: Fetch = serviceFetch.node,
): Promise<Map<string, PairPrice>> {
  if (chain.kind !== 'evm') return new Map()
  const client = evmClientOver(chain, fetch)
  const prices = await Promise.all(
    tokens.map(async ({ address, decimals }) => {
      const price = await readPrice(client, address, decimals, query).catch(() => null)
      return [address.toLowerCase(), price] as const
    }),
  )
  return new Map(prices.filter((entry): entry is [string, PairPrice] => entry[1] !== null))
}

async function readPrice(
  client: EvmClient,
  token: string,
  tokenDecimals: number,
  { factory, ...query }: PairPriceQuery,
): Promise<PairPrice | null> {
  if (token === 'native' || getAddress(token) === getAddress(query.quote)) return null
  const pair = await readContract(client, {
    abi: FACTORY,
    address: getAddress(factory),
    functionName: 'getPair',
    args: [getAddress(query.quote), getAddress(token)],
  })
  if (pair === zeroAddress) return null
  const [[reserve0, reserve1], token0] = await Promise.all([
    readContract(client, { abi: PAIR, address: pair, functionName: 'getReserves' }),
    readContract(client, { abi: PAIR, address: pair, functionName: 'token0' }),
  ])
  return pairPrice({ ...query, reserve0, reserve1, token0, tokenDecimals })
}
