import {
  encodeAbiParameters,
  getAddress,
  keccak256,
  parseAbi,
  parseUnits,
  toHex,
  type Address,
  type Hex,
} from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { addressFor, artifact, contractAt, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import { TOKENS, type TokenPlace, tokenOn } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'
import type { Market } from '#world/market/table.ts'
import { VENUES, type Venue } from './pools.ts'

export interface UniswapV2 {
  /** The contracts of one network; nothing where there are no pools. */
  on: (network: string) => { factory: Address; router: Address; wrapped: Address } | undefined
  /** The path of one or two pools that pays most, by the router's own `getAmountsOut`; nothing without one. */
  quote: (network: string, from: Address, to: Address, amountIn: bigint) => Promise<Quote | undefined>
  /** Tokens that can't be sold, so that nobody offers to buy them: providers try their routes first. */
  unsellable: Set<Address>
}

export interface Quote {
  path: readonly Address[]
  amountOut: bigint
}

interface Pool {
  address: Address
  /** In the pair's own order. */
  tokens: readonly [TokenPlace, TokenPlace]
  /** The market's price that the reserves were last set to. */
  rate: number
}

const ROUTER_ABI = parseAbi(['function getAmountsOut(uint256, address[]) view returns (uint256[])'])
const PAIR_RESERVES_SLOT = toHex(8, { size: 32 })
const PAIR_ACCUMULATOR_SLOTS = [toHex(9, { size: 32 }), toHex(10, { size: 32 })]
const TOKEN_BALANCES_SLOT = 1n
/** A pool keeps what trades did to it until the market has moved by this share. */
const DRIFT = 0.005

/** The published factory and router, with pools that follow the market table. */
export function setUp({ onEvm, evm, every, market }: Ground): UniswapV2 {
  for (const [network, venue] of Object.entries(VENUES)) {
    let pools: readonly Pool[] = []
    onEvm(network, async (engine) => (pools = await placeVenue(engine, network, venue, market)))
    const follow = () =>
      evm(network).prepare(async (engine) => {
        for (const pool of pools)
          if (Math.abs(rateOf(market, pool.tokens) / pool.rate - 1) > DRIFT)
            await reprice(engine, pool, market)
      })
    market.onSet(follow)
    every(30_000, () => pools.length > 0 && follow())
  }

  const on: UniswapV2['on'] = (network) => {
    const venue = VENUES[network]
    return (
      venue && {
        factory: venue.factory,
        router: venue.router,
        wrapped: tokenOn(network, venue.wrapped).address,
      }
    )
  }
  const unsellable = new Set(
    Object.values(TOKENS).flatMap((tokens) =>
      tokens.filter(({ honeypot }) => honeypot).map(({ address }) => getAddress(address)),
    ),
  )
  return {
    on,
    unsellable,
    quote: async (network, from, to, amountIn) => {
      const venue = on(network)
      if (!venue || unsellable.has(getAddress(from))) return undefined
      const router = contractAt(await evm(network).engine(), venue.router, ROUTER_ABI)
      const paths = [
        [from, to],
        ...[venue.wrapped, tokenOn(network, 'USDC').address].map((hub) => [from, hub, to]),
      ]
      let best: Quote | undefined
      for (const path of paths) {
        // The router reverts for a path with a pair that doesn't exist.
        const amounts = await router.read<bigint[]>('getAmountsOut', [amountIn, path]).catch(() => [])
        const amountOut = amounts.at(-1) ?? 0n
        if (amountOut > (best?.amountOut ?? 0n)) best = { path, amountOut }
      }
      return best
    },
  }
}

async function placeVenue(engine: Engine, network: string, venue: Venue, market: Market): Promise<Pool[]> {
  const wrapped = tokenOn(network, venue.wrapped).address
  // The router finds pairs by the hash of their code, so the factory has to be the published build too.
  const factory = await place(
    engine,
    venue.factory,
    artifact('@uniswap/v2-core/build/UniswapV2Factory.json'),
    [FAUCET],
  )
  await place(engine, venue.router, artifact('@uniswap/v2-periphery/build/UniswapV2Router02.json'), [
    venue.factory,
    wrapped,
  ])
  // Wrapped coins are minted like any token here, so the coins behind them come from nowhere too.
  await engine.ask('anvil_setBalance', [wrapped, toHex(10n ** 30n)])

  const wanted = venue.pools.map(([one, other, usd]) => {
    const [a, b] = [tokenOn(network, one), tokenOn(network, other)]
    const tokens = BigInt(a.address) < BigInt(b.address) ? ([a, b] as const) : ([b, a] as const)
    return { tokens, usd, rate: rateOf(market, tokens) }
  })
  const seeder = await place(engine, addressFor('PoolSeeder'), contract('PoolSeeder'))
  const seeds = wanted.map(({ tokens: [a, b], usd }) => [
    a.address,
    b.address,
    worth(market, a, usd),
    worth(market, b, usd),
  ])
  await seeder.write('seed', [venue.factory, seeds])
  return Promise.all(
    wanted.map(async ({ tokens, rate }) => {
      const address = await factory.read<Address>(
        'getPair',
        tokens.map((one) => one.address),
      )
      // A first write to the price accumulators costs 36k gas more than a later one. It falls in whichever second follows
      // the seeding, so an estimate made a moment earlier would run out of gas.
      await engine.many(PAIR_ACCUMULATOR_SLOTS.map((slot) => store(address, slot, 1n)))
      return { address, tokens, rate }
    }),
  )
}

/** Does what arbitrage would, by writing storage: it needs no block, so it also works while mining is paused. */
async function reprice(engine: Engine, pool: Pool, market: Market): Promise<void> {
  const word = BigInt(await engine.ask<Hex>('eth_getStorageAt', [pool.address, PAIR_RESERVES_SLOT, 'latest']))
  const [a, b] = pool.tokens
  const dollars = ({ symbol, decimals }: TokenPlace, reserve: bigint) =>
    (Number(BigInt.asUintN(112, reserve)) / 10 ** decimals) * (market.usd(symbol) ?? 0)
  const side = Math.sqrt(dollars(a, word) * dollars(b, word >> 112n))
  const [reserveA, reserveB] = [worth(market, a, side), worth(market, b, side)]
  const balanceSlot = keccak256(
    encodeAbiParameters([{ type: 'address' }, { type: 'uint256' }], [pool.address, TOKEN_BALANCES_SLOT]),
  )
  await engine.many([
    store(a.address, balanceSlot, reserveA),
    store(b.address, balanceSlot, reserveB),
    store(pool.address, PAIR_RESERVES_SLOT, ((word >> 224n) << 224n) | (reserveB << 112n) | reserveA),
  ])
  pool.rate = rateOf(market, pool.tokens)
}

const store = (at: Address, slot: Hex, value: bigint) =>
  ['anvil_setStorageAt', [at, slot, toHex(value, { size: 32 })]] as const

const rateOf = (market: Market, [a, b]: Pool['tokens']) =>
  (market.usd(a.symbol) ?? NaN) / (market.usd(b.symbol) ?? NaN)

const worth = (market: Market, { symbol, decimals }: TokenPlace, usd: number) =>
  parseUnits((usd / (market.usd(symbol) ?? NaN)).toFixed(6), decimals)
