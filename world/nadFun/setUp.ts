import { parseEther, type Address } from 'viem'

import { DAY, HOUR } from '#world/clock.ts'
import { contract } from '#world/contracts/compile.ts'
import { type Engine, tokenArguments } from '#world/evm/engine.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { nadFun } from '#world/market/nadfun.ts'
import { setUp as uniswapV2 } from '#world/uniswapV2/setUp.ts'
import { buyTokens, curveAt, MANAGER, placeContracts } from './contracts.ts'
import { indexTokens } from './indexTokens.ts'
import { createUploads } from './uploads.ts'

export interface NadFun {
  /** GLOW is 40 % along its curve; MOTH is of the first version, new and mostly its creator's; COMET has graduated. */
  tokens: Readonly<Record<'GLOW' | 'MOTH' | 'COMET', Address>>
  /** Somebody else buys for this much MON. */
  buy: (token: Address, mon: string) => Promise<unknown>
  /** Somebody buys all that is left on the curve. */
  graduate: (token: Address) => Promise<unknown>
  pauseLaunches: (paused: boolean) => Promise<unknown>
}

const TOKENS = {
  GLOW: '0x476c6f77776F726d000000000000000000007777',
  MOTH: addressFor('MOTH'),
  COMET: '0x3125Cbf9292BABCE8D6f1D27f1f5ae989fB20A2a',
} as const

/** `bought`: millions of tokens for each holder, the creator first. A curve graduates at 600. */
const SEEDS = [
  {
    symbol: 'GLOW',
    name: 'Glowworm',
    version: 2,
    ageMs: 3 * DAY,
    bought: [20, 95, 70, 55],
    metadata: {
      description: 'It glows.',
      twitter: 'https://x.com/glowworm',
      website: 'https://glowworm.example',
    },
  },
  { symbol: 'MOTH', name: 'Lamp Moth', version: 1, ageMs: 2 * HOUR, bought: [210], metadata: {} },
  {
    symbol: 'COMET',
    name: 'Comet Cat',
    version: 2,
    ageMs: 40 * DAY,
    bought: [30, 570],
    metadata: { telegram: 'https://t.me/cometcat' },
  },
] as const

/** Monad's launchpad: curves that launch, trade and graduate into the Uniswap pools, and an API that reads the chain. */
export async function setUp(ground: Ground): Promise<NadFun> {
  const { onEvm, evm, service, market } = ground
  const poolRouter = (await ground.use(uniswapV2)).on('monad')?.router
  if (!poolRouter) throw new Error('Monad has no pools to graduate into.')
  const uploads = createUploads()
  const agesMs = new Map(SEEDS.map(({ symbol, ageMs }) => [symbol, ageMs]))
  const engine = () => evm('monad').engine()

  const seed = async (chain: Engine, { symbol, name, version, bought, metadata }: (typeof SEEDS)[number]) => {
    const token = TOKENS[symbol]
    const holder = (at: number) => addressFor(`${symbol} holder ${at}`)
    // The other two stand in every world.
    if (symbol === 'MOTH')
      await place(chain, token, contract('Token'), tokenArguments({ name, symbol, decimals: 18 }))
    await curveAt(chain).write('open', [token, holder(0), version, uploads.publish(metadata)])
    for (const [at, millions] of bought.entries()) await buyTokens(chain, token, millions * 1e6, holder(at))
  }
  onEvm('monad', async (chain) => {
    await placeContracts(chain, poolRouter)
    for (const one of SEEDS) await seed(chain, one)
  })
  service(
    'nadfun',
    nadFun(market, async () => indexTokens(await engine(), market, uploads, agesMs)),
  )
  service('nadfun', uploads.service)

  const buy: NadFun['buy'] = async (token, mon) =>
    curveAt(await engine()).write('buy', [token, FAUCET], parseEther(mon))
  return {
    tokens: TOKENS,
    buy,
    graduate: (token) => buy(token, '7000000'),
    pauseLaunches: async (paused) =>
      (await engine()).write('nadFun/NadFunManager', MANAGER, 'setPaused', [paused]),
  }
}
