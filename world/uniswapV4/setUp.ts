import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'

import { zeroAddress, zeroHash } from 'viem'

import type { Engine } from '#world/evm/engine.ts'
import { addressFor, artifact, place, type Placed } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import { stockFaucet, unitUsd } from '#world/evm/poolSeeding.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

const PERMIT2 = '0x000000000022D473030F116dDEE9F6B43aC78BA3'
const POSITION_MANAGER = '0x5b7ec4a94ff9bedb700fb82ab09d5846972f4016'
const STATE_VIEW = '0x77395f3b2e73ae90843717371294fa97cc419d64'
const UNSUBSCRIBE_GAS = 300_000n

/** Tokens in the pool's own order. `usd` is what each side holds at the start, over the full range. */
const POOLS = [
  { base: 'MON', quote: 'USDC', fee: 500, tickSpacing: 10, usd: 50_000 },
  { base: 'MON', quote: 'USDC', fee: 3000, tickSpacing: 60, usd: 400_000 },
  { base: 'MON', quote: 'USDC', fee: 10_000, tickSpacing: 200, usd: 0 },
  { base: 'AUSD', quote: 'USDC', fee: 100, tickSpacing: 1, usd: 1_000_000 },
] as const
type Pool = (typeof POOLS)[number]

/** More than any trade here takes; what is left comes back. */
const PLENTY = 10n ** 28n
/** A pool keeps what trades did to it until the market has moved by this share. */
const DRIFT = 0.002

const built = (path: string) => artifact(`@uniswap/v4-periphery/foundry-out/${path}.json`)
const currency = (symbol: string) => (symbol === 'MON' ? zeroAddress : tokenAddress('monad', symbol))
const keyOf = ({ base, quote, fee, tickSpacing }: Pool) => [
  currency(base),
  currency(quote),
  fee,
  tickSpacing,
  zeroAddress,
]
const coinsFor = ({ base }: Pool) => (base === 'MON' ? PLENTY : 0n)
const sqrtPriceX96 = (rate: number) => BigInt(Math.round(Math.sqrt(rate) * 2 ** 96))

/** The published Uniswap v4 and Permit2 on Monad. A trader takes each pool to the market's price, which pays its positions their fees. */
export function setUp({ onEvm, evm, every, market }: Ground) {
  const marketRate = ({ base, quote }: Pool) => unitUsd(market, base) / unitUsd(market, quote)
  const rates = new Map<Pool, number>()
  let trader: Placed | undefined

  onEvm('monad', async (engine) => {
    const { manager, seeder, ...placed } = await placeContracts(engine)
    await stockFaucet(engine, ['AUSD', 'USDC'], [seeder.address, placed.trader.address])
    for (const pool of POOLS) {
      const rate = marketRate(pool)
      await manager.write('initialize', [keyOf(pool), sqrtPriceX96(rate)])
      if (pool.usd === 0) continue
      const edge = Math.floor(887_272 / pool.tickSpacing) * pool.tickSpacing
      const liquidity = BigInt(Math.round(pool.usd / unitUsd(market, pool.quote) / Math.sqrt(rate)))
      await seeder.write(
        'modifyLiquidity',
        [keyOf(pool), [-edge, edge, liquidity, zeroHash], '0x'],
        coinsFor(pool),
      )
      rates.set(pool, rate)
    }
    trader = placed.trader
  })

  const followMarket = async () => {
    for (const [pool, was] of rates) {
      const rate = marketRate(pool)
      if (!(Math.abs(rate / was - 1) > DRIFT)) continue
      rates.set(pool, rate)
      const trade = [rate < was, -PLENTY, sqrtPriceX96(rate)]
      await trader?.write('swap', [keyOf(pool), trade, [false, false], '0x'], coinsFor(pool))
    }
  }
  // Nobody trades while blocks are stopped.
  every(60_000, () => followMarket().catch(() => undefined))

  return {
    /** Sets the market's price of a coin, and trades the pools there. */
    tradeTo: async (symbol: string, usd: number) => {
      await evm('monad').engine()
      market.set(symbol, usd)
      await followMarket()
    },
  }
}

async function placeContracts(engine: Engine) {
  await placePermit2(engine)
  const manager = await place(
    engine,
    addressFor('PoolManager'),
    built('PoolManager.sol/PoolManager.default'),
    [FAUCET],
  )
  await place(engine, STATE_VIEW, built('StateView.sol/StateView'), [manager.address])
  // Without a descriptor only tokenURI fails.
  await place(engine, POSITION_MANAGER, built('PositionManager.sol/PositionManager'), [
    manager.address,
    PERMIT2,
    UNSUBSCRIBE_GAS,
    zeroAddress,
    tokenAddress('monad', 'WMON'),
  ])
  const helper = (name: string) =>
    place(engine, addressFor(name), built(`${name}.sol/${name}.default`), [manager.address])
  return { manager, seeder: await helper('PoolModifyLiquidityTest'), trader: await helper('PoolSwapTest') }
}

/** Permit2 is published only as finished code inside a helper. It works out its domain anew on another chain. */
async function placePermit2(engine: Engine): Promise<void> {
  const helper = createRequire(import.meta.url).resolve(
    '@uniswap/v4-periphery/lib/permit2/test/utils/DeployPermit2.sol',
  )
  const code = /hex"([0-9a-f]+)"/.exec(readFileSync(helper, 'utf8'))?.[1]
  if (!code) throw new Error(`${helper} no longer holds the code of Permit2`)
  await engine.ask('anvil_setCode', [PERMIT2, `0x${code}`])
}
