/*
 * Opens a set of trading pools on the Monad chain, fills them around the market's price and keeps
 * them near it. When the chain starts, the factory and the router are placed, the faucet is
 * stocked, and each pool is opened and, if it has a starting value, filled. A timer then compares
 * the market's bin with the last one followed and trades the pair there when they differ.
 * `openFake` adds a pool outside that timer.
 */
import { type Address, maxUint256 } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { addressFor, contractAt, place, type Placed } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import { stockFaucet, unitUsd } from '#world/evm/poolSeeding.ts'
import { tokenArguments } from '#world/evm/engine.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import type { Ground } from '#world/ground.ts'

const FACTORY = '0xb43120c4745967fa9b93E79C149E66B0f2D6Fe0c'
const ROUTER = '0x18556DA13313f3532c54711497A8FedAC273220E'

/** `usd` is what each side holds at the start. */
const POOLS = [
  { x: 'AUSD', y: 'USDC', binStep: 1, usd: 500_000 },
  { x: 'WMON', y: 'USDC', binStep: 25, usd: 250_000 },
  { x: 'WETH', y: 'WMON', binStep: 50, usd: 5_000 },
  { x: 'WMON', y: 'AUSD', binStep: 100, usd: 0 },
] as const
type Pool = (typeof POOLS)[number]

/**
 * Distances from the active bin, two to either side.
 */
const SEEDED_BINS = [-2n, -1n, 0n, 1n, 2n]
/**
 * Shares are parts of 10^18. The division rounds down, so three thirds make 999999999999999999 and
 * don't exceed the whole.
 */
const THIRD = 10n ** 18n / 3n

/** Our own contracts behind LFJ's interface. Traders take each pool to the market's price, which pays its bins their fees. */
export function setUp({ onEvm, evm, every, market }: Ground) {
  // Both maps are keyed by the objects in `POOLS` themselves, not by their content.
  const pairs = new Map<Pool, Placed>()
  const followed = new Map<Pool, number>()
  // Bin 2^23 stands for a price of one, and each bin above it multiplies the price by 1 + binStep
  // / 10,000. If a unit of x is worth two of y and the step is 100, ln 2 / ln 1.01 is about 69.66,
  // so the bin is 2^23 + 70.
  const marketBin = ({ x, y, binStep }: Pool) =>
    2 ** 23 + Math.round(Math.log(unitUsd(market, x) / unitUsd(market, y)) / Math.log(1 + binStep / 10_000))

  onEvm('monad', async (engine) => {
    const factory = await place(engine, FACTORY, contract('liquidityBook/LBFactory'))
    const router = await place(engine, ROUTER, contract('liquidityBook/LBRouter'), [
      FACTORY,
      tokenAddress('monad', 'WMON'),
    ])
    await stockFaucet(
      engine,
      POOLS.flatMap(({ x, y }) => [x, y]),
      [ROUTER],
    )
    for (const [index, pool] of POOLS.entries()) {
      const [tokenX, tokenY, activeId] = [
        tokenAddress('monad', pool.x),
        tokenAddress('monad', pool.y),
        marketBin(pool),
      ]
      await factory.write('open', [tokenX, tokenY, pool.binStep, activeId, ROUTER])
      // The index in `POOLS` serves as the factory's index too, so the pools have to be opened one
      // after another, in this order.
      const address = await factory.read<Address>('getLBPairAtIndex', [index])
      pairs.set(pool, contractAt(engine, address, contract('liquidityBook/LBPair').abi))
      followed.set(pool, activeId)
      // Skipped after the pool is registered: it stays empty, but the timer still follows it.
      if (pool.usd === 0) continue
      // Rounded because BigInt throws on a fraction.
      const worth = (symbol: string) => BigInt(Math.round(pool.usd / unitUsd(market, symbol)))
      await fill(router, { tokenX, tokenY, activeId, binStep: pool.binStep }, worth(pool.x), worth(pool.y))
    }
  })
  every(60_000, async () => {
    // Empty until the chain has started, so earlier ticks do nothing.
    for (const [pool, pair] of pairs) {
      const target = marketBin(pool)
      // Nobody trades while blocks are stopped.
      if (target !== followed.get(pool)) await pair.write('tradeTo', [target]).catch(() => undefined)
      followed.set(pool, target)
    }
  })

  return {
    /** Opens a pool of WMON and a token that anybody made and calls USDC, with more of it than any other pool holds. */
    openFake: async () => {
      const engine = await evm('monad').engine()
      const fake = addressFor('made-up USDC')
      const token = { name: 'USD Coin', symbol: 'USDC', decimals: 18 }
      await place(engine, fake, contract('Token'), tokenArguments(token))
      // With 18 decimals this is 10^18 whole tokens.
      const amount = 10n ** 36n
      await engine.write('Token', fake, 'mint', [FAUCET, amount])
      await engine.write('Token', fake, 'approve', [ROUTER, amount])
      // The middle bin prices one unit of WMON at one unit of the made-up token.
      const opened = { tokenX: tokenAddress('monad', 'WMON'), tokenY: fake, activeId: 2 ** 23, binStep: 25 }
      const factory = contractAt(engine, FACTORY, contract('liquidityBook/LBFactory').abi)
      const { tokenX, tokenY, binStep, activeId } = opened
      await factory.write('open', [tokenX, tokenY, binStep, activeId, ROUTER])
      await fill(
        contractAt(engine, ROUTER, contract('liquidityBook/LBRouter').abi),
        opened,
        10n ** 18n,
        amount,
      )
    },
    /** Has `tradeTo(id)`, and `breakBin(id)` for a bin that can't be read. */
    pair: async (address: Address) =>
      contractAt(await evm('monad').engine(), address, contract('liquidityBook/LBPair').abi),
  }
}

interface Opened {
  tokenX: Address
  tokenY: Address
  binStep: number
  activeId: number
}

/**
 * Token x goes in equal thirds to the active bin and the two above it, token y to the active bin
 * and the two below. `activeId` is split off because the router expects it as `activeIdDesired`;
 * with a slippage of zero it has to be the bin at which the pool stands.
 */
const fill = (router: Placed, { activeId, ...pool }: Opened, amountX: bigint, amountY: bigint) =>
  router.write('addLiquidity', [
    {
      ...pool,
      amountX,
      amountY,
      amountXMin: 0n,
      amountYMin: 0n,
      activeIdDesired: activeId,
      idSlippage: 0n,
      deltaIds: SEEDED_BINS,
      distributionX: SEEDED_BINS.map((delta) => (delta >= 0n ? THIRD : 0n)),
      distributionY: SEEDED_BINS.map((delta) => (delta <= 0n ? THIRD : 0n)),
      to: FAUCET,
      refundTo: FAUCET,
      deadline: maxUint256,
    },
  ])
