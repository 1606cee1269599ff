import { parseUnits } from 'viem'

import type { Near } from '#world/coins/near/chain.ts'
import type { Ground } from '#world/ground.ts'
import { setUp as nearLedger } from '#world/near/setUp.ts'

import { type Dcl, dclPoolId, deployDcl } from './dcl.ts'
import { deployIntentsContract } from './intentsContract.ts'
import { deployJustHoot, type Launch } from './justHoot.ts'
import { deployRhea, smartRouter } from './rhea.ts'
import { deployMetaPool, deployValidators } from './staking.ts'

const WNEAR = 'wrap.near'
const USDC = '17208628f84f5d6ad33f0da3bbbeb27ffcb398eac501a31bd6ad2011e36133a1'
const USDT = 'usdt.tether-token.near'
const ST_NEAR = 'meta-pool.near'

export interface NearDefi {
  near: Near
  dcl: Dcl
  launch: (launch: Launch) => string
  /** Multiplies the price of a launched token, as other people's trades would. */
  movePrice: (tokenId: string, factor: number) => void
  holdInIntents: (account: string, token: string, amount: bigint) => void
}

/** Rhea's two exchanges and its router, the JustHoot launchpad with OWL and MOTH, Meta Pool, and four validators. */
export async function setUp(ground: Ground): Promise<NearDefi> {
  const near = await ground.use(nearLedger)
  const classic = deployRhea(near)
  const dcl = deployDcl(near)
  ground.service('rhea', smartRouter(near, classic))

  const yocto = (whole: number) => parseUnits(String(whole), 24)
  const followMarket = () => {
    const dollars = BigInt(Math.round((ground.market.usd('NEAR') ?? 1) * 1e12))
    const reserves = { [WNEAR]: yocto(1_000_000), [USDC]: dollars }
    classic.seed('1', { feePips: 3000, reserves })
    dcl.seed(dclPoolId(WNEAR, USDC, 2000), { feePips: 2000, reserves })
  }
  followMarket()
  ground.market.onSet(followMarket)
  ground.every(60_000, followMarket)
  classic.seed('2', { feePips: 500, reserves: { [USDC]: 10n ** 13n, [USDT]: 10n ** 13n } })
  classic.seed('3', { feePips: 500, reserves: { [WNEAR]: yocto(1_380_000), [ST_NEAR]: yocto(1_000_000) } })

  const launch = deployJustHoot(near, dcl)
  launch({
    symbol: 'OWL',
    name: 'Night Owl',
    version: 1,
    taxPips: 20_000,
    quoteToken: WNEAR,
    quoteReserve: yocto(20_000),
  })
  launch({
    symbol: 'MOTH',
    name: 'Lamp Moth',
    version: 2,
    taxPips: 10_000,
    quoteToken: USDC,
    quoteReserve: 5n * 10n ** 10n,
  })

  deployValidators(near, ground.clock)
  deployMetaPool(near, ground.clock)

  const movePrice: NearDefi['movePrice'] = (tokenId, factor) => {
    for (const [id, { feePips, reserves }] of dcl.entries()) {
      const held = reserves[tokenId]
      if (held)
        dcl.seed(id, {
          feePips,
          reserves: { ...reserves, [tokenId]: (held * 1000n) / BigInt(Math.round(factor * 1000)) },
        })
    }
  }
  return { near, dcl, launch, movePrice, holdInIntents: deployIntentsContract(near) }
}
