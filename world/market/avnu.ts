/*
 * Serves Starknet token data: prices for a posted list of addresses, a search, and single tokens.
 * The token list is built once on loading, while prices are asked of the market at each request.
 * Requested addresses go through `starknetAddress` before they are compared, and other paths yield
 * undefined.
 */
import { STARKNET_TOKENS } from '#world/coins/starknet.ts'
import { starknetAddress } from '#world/coins/starknetCalls.ts'
import type { Service } from '#world/service.ts'
import type { Market } from './table.ts'

const TOKENS = Object.entries(STARKNET_TOKENS).map(([symbol, { asset, decimals, name }]) => ({
  address: asset,
  symbol,
  name,
  decimals,
  logoUri: null,
  tags: ['Verified'],
  lastDailyVolumeUsd: 2_400_000,
}))

export function avnu(market: Market): Service {
  return ({ method, path, query, body }) => {
    if (path === '/v3/tokens/prices' && method === 'POST') {
      const { tokens } = JSON.parse(body) as { tokens: string[] }
      // One entry per address asked for, in the same order and spelling. An unknown token keeps
      // its entry, but JSON drops the undefined `decimals` and there is no `starknetMarket`.
      const prices = tokens.map((address) => {
        const known = TOKENS.find((one) => one.address === starknetAddress(address))
        const usd = known && market.usd(known.symbol)
        return {
          address,
          decimals: known?.decimals,
          ...(usd === undefined ? {} : { starknetMarket: { usd } }),
        }
      })
      return Response.json(prices)
    }
    if (path === '/v1/starknet/tokens') {
      const wanted = (query.get('search') ?? '').toLowerCase()
      // An empty search matches all tokens.
      const content = TOKENS.filter((one) => `${one.symbol} ${one.name}`.toLowerCase().includes(wanted))
      return Response.json({ content, totalElements: content.length })
    }
    const [, address] = /^\/v1\/starknet\/tokens\/(0x\w+)$/.exec(path) ?? []
    if (address === undefined) return undefined
    const found = TOKENS.find((one) => one.address === starknetAddress(address))
    return found ? Response.json(found) : Response.json({ messages: ['Token not found'] }, { status: 404 })
  }
}
