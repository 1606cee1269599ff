import { keccak256, toHex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { answerCalls } from '#world/jsonRpc.ts'
import { setUp as uniswapV2 } from '#world/uniswapV2/setUp.ts'

import { judgeDeposit } from './guard.ts'
import { createLedger, POOL } from './ledger.ts'
import { createProxy } from './proxy.ts'

const VIRTUAL = { monad: 43622, base: 43618, ethereum: 43615 } as const
const TOKENS = ['USDC', 'WETH']

/** The service names its networks in its own way; on Ethereum its hosts go without one. */
const HOST = /^\/(proxy|guard)(?:-([a-z\d]+))?\.dizedoru\.example(\/.*)$/

/** Anybody's sanctions list has to be long to count. */
const SANCTIONED = Array.from({ length: 60 }, (_, at) => keccak256(toHex(`sanctioned ${at}`)).slice(0, 42))

/** A privacy pool on the networks with a real chain: contract, proxy, guard, and the backend's relay and sanctions list. */
export async function setUp(ground: Ground) {
  const venues = await ground.use(uniswapV2)
  const pools = new Map(
    Object.entries(VIRTUAL).map(([id, virtualChainId]) => {
      const chain = ground.evm(id)
      ground.onEvm(id, (engine) => place(engine, POOL, contract('pool/PrivacyPool'), [FAUCET]))
      const { router, wrapped } = venues.on(id) ?? { router: POOL, wrapped: POOL }
      const ledger = createLedger(chain)
      const { network } = chain
      const proxy = createProxy(
        { network, virtualChainId, router, wrapped, tokens: TOKENS },
        ledger,
        ground.market,
      )
      return [id, { ledger, proxy, network }] as const
    }),
  )
  const poolOf = (network: string) => {
    const pool = pools.get(network)
    if (!pool) throw new Error(`There is no pool on ${network} here.`)
    return pool
  }

  ground.backend('dizedoru', (asked) => {
    if (asked.path === '/sanctions') return Response.json({ evm: SANCTIONED })
    const [, kind, id = 'ethereum'] = HOST.exec(asked.path) ?? []
    if (!kind) return undefined
    const pool = pools.get(id)
    if (kind === 'guard') return pool && judgeDeposit(asked, pool.network, ground.market)
    // Elsewhere it has opened and takes nothing yet.
    return answerCalls(asked.body, (call) =>
      pool ? pool.proxy.answer(call) : call.method === 'dizedoru_getTokens' ? { tokens: [] } : false,
    )
  })
  return {
    sanctioned: SANCTIONED,
    balanceOf: async (network: string, account: string, token: string) => {
      const { ledger } = poolOf(network)
      await ledger.follow()
      return ledger.balanceOf(account, token)
    },
    /** Withdrawals that were announced and not made, and those that were called off. */
    intents: (network: string) => [...poolOf(network).proxy.intents.keys()],
    cancelled: (network: string): readonly string[] => poolOf(network).proxy.cancelled,
  }
}
