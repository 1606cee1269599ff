/*
 * Describes the tokens that Kuru's books trade, prices them in dollars and puts the ones of its
 * own on the chain. `asset` resolves a symbol, `usdOf` turns the result into a price, and `ladder`
 * turns that price into a maker's orders in a book's integer units.
 */
import { encodeDeployData, zeroAddress, type Address, type Hex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { type Engine, tokenArguments } from '#world/evm/engine.ts'
import { TOKENS } from '#world/evm/tokens.ts'
import type { Market } from '#world/market/table.ts'

export interface Asset {
  symbol: string
  address: Address
  decimals: number
  /** The market table's symbol for it, or a fixed price where the table has none. */
  price: string | number
}

/** Kuru trades these, and the rest of the world doesn't know them. */
const OWN: readonly Asset[] = [
  { symbol: 'cbBTC', address: '0xd18B7EC58Cdf4876f6AFebd3Ed1730e4Ce10414b', decimals: 8, price: 'BTC' },
  { symbol: 'XAUt0', address: '0x01bFF41798a0BcF287b996046Ca68b395DbC1071', decimals: 6, price: 4188.5 },
  { symbol: 'TSLAx', address: '0x8aD3c73F833d3F9A523aB01476625F269aEB7Cf0', decimals: 18, price: 'TSLA' },
  { symbol: 'QQQx', address: '0xa753A7395cAe905Cd615Da0B82A53E0560f250af', decimals: 18, price: 621.3 },
  { symbol: 'EWYx', address: '0x299c95Eb52BFd5Bc98d924bCE17197b64864589B', decimals: 18, price: 96.4 },
]

export function asset(symbol: string): Asset {
  if (symbol === 'MON') return { symbol, address: zeroAddress, decimals: 18, price: symbol }
  const found =
    OWN.find((one) => one.symbol === symbol) ?? TOKENS['monad']?.find((one) => one.symbol === symbol)
  if (!found) throw new Error(`Kuru has no ${symbol}`)
  // An entry's own `price` wins over the symbol: cbBTC is priced as BTC, while an entry without
  // one is looked up under its own symbol.
  return { price: symbol, ...found }
}

/**
 * A symbol that the market doesn't price gives NaN, which no comparison matches.
 */
export const usdOf = (market: Market, { price }: Asset): number =>
  typeof price === 'number' ? price : (market.usd(price) ?? NaN)

export async function placeAssets(engine: Engine): Promise<void> {
  for (const { symbol, address, decimals } of OWN) {
    // Leaves existing code alone, so that several venues can call this on one chain.
    if ((await engine.ask<Hex>('eth_getCode', [address, 'latest'])) !== '0x') continue
    const data = encodeDeployData({
      ...contract('Token'),
      args: tokenArguments({ name: symbol, symbol, decimals }),
    })
    // A call without a recipient runs the constructor and returns the finished code, which then
    // goes to the fixed address. Storage that the constructor writes would be lost.
    await engine.ask('anvil_setCode', [address, await engine.ask<Hex>('eth_call', [{ data }, 'latest'])])
  }
}

export interface Grid {
  pricePrecision: number
  sizePrecision: number
  tickSize: number
}

const LEVELS_USD = [700, 1600, 3700, 2400, 5700, 3300, 8100, 6300]

/** A maker's eight levels on one side, 0.1 % apart, in book units and the farthest first. */
export function ladder(usd: number, isBuy: boolean, { pricePrecision, sizePrecision, tickSize }: Grid) {
  return LEVELS_USD.map((worth, level) => {
    const price = usd * (1 + (isBuy ? -0.001 : 0.001) * (level + 1))
    // At 100 dollars, 1e4 and 1e8, the first buy level costs 99.9: price 999000, a multiple of the
    // tick 100, and size 700700701 for 700 dollars.
    return {
      price: Math.round((price * pricePrecision) / tickSize) * tickSize,
      size: BigInt(Math.round((worth / price) * sizePrecision)),
    }
  }).toReversed()
}
