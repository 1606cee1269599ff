import { Panic } from '#world/coins/journal.ts'
import type { Near } from '#world/coins/near/chain.ts'
import type { Service } from '#world/service.ts'

import { type Arrival, createPools, payOut, type Pools } from './pools.ts'

const EXCHANGE = 'v2.ref-finance.near'

interface Action {
  pool_id: number
  token_in: string
  token_out: string
  amount_in?: string
  min_amount_out: string
}

/** Rhea's classic exchange: instant swaps of what an `ft_transfer_call` brings. */
export function deployRhea(near: Near): Pools {
  const pools = createPools(near, EXCHANGE)
  near.deploy(EXCHANGE, {
    calls: {
      ft_on_transfer: ({ sender_id, amount, msg }: Arrival, receipt) => {
        const held = new Map([[receipt.predecessor, BigInt(amount)]])
        let last = 0n
        for (const action of (JSON.parse(msg) as { actions: Action[] }).actions) {
          if (typeof action.pool_id !== 'number') throw new Panic('E28: Illegal msg in ft_transfer_call')
          const amountIn = action.amount_in === undefined ? last : BigInt(action.amount_in)
          const left = (held.get(action.token_in) ?? 0n) - amountIn
          if (left < 0n) throw new Panic('E22: not enough tokens in deposit')
          const out = pools.swap(String(action.pool_id), action.token_in, amountIn)
          if (out.token !== action.token_out) throw new Panic('E102: invalid token id')
          if (out.amount < BigInt(action.min_amount_out)) throw new Panic('E68: slippage error')
          held.set(action.token_in, left).set(out.token, (held.get(out.token) ?? 0n) + out.amount)
          last = out.amount
        }
        for (const [token, rest] of held) if (rest > 0n) payOut(receipt, token, sender_id, rest)
        return '0'
      },
    },
  })
  return pools
}

type Hop = Pick<Action, 'token_in' | 'token_out'> & { pool_id: string }

/** The smart router. It never splits an amount: its answer is the best single path. */
export function smartRouter(near: Near, pools: Pools): Service {
  const pathsFrom = (token: string, goal: string, depth: number, seen: readonly string[]): Hop[][] => {
    if (token === goal) return [[]]
    return pools.entries().flatMap(([pool_id, { reserves }]) => {
      const next = Object.keys(reserves).find((other) => other !== token)
      if (depth === 0 || !(token in reserves) || !next || seen.includes(next)) return []
      const hop = { pool_id, token_in: token, token_out: next }
      return pathsFrom(next, goal, depth - 1, [...seen, token]).map((rest) => [hop].concat(rest))
    })
  }
  return ({ path, query }) => {
    if (path !== '/findPath') return undefined
    const asked = (name: string) => query.get(name) ?? ''
    const amountIn = BigInt(asked('amountIn'))
    const outputOf = (hops: Hop[]) =>
      near.simulate(() =>
        hops.reduce((amount, hop) => pools.swap(hop.pool_id, hop.token_in, amount).amount, amountIn),
      )
    const [best] = pathsFrom(asked('tokenIn'), asked('tokenOut'), Number(asked('pathDeep')), [])
      .map((hops) => ({ hops, out: outputOf(hops) }))
      .toSorted((a, b) => Number(b.out - a.out))
    if (!best) return Response.json({ result_code: 0, result_data: { routes: [], amount_out: '0' } })
    const least = String((best.out * BigInt(Math.round((1 - Number(asked('slippage'))) * 10_000))) / 10_000n)
    const steps = best.hops.map((hop, at) => ({
      pool_id: hop.pool_id,
      token_in: hop.token_in,
      token_out: hop.token_out,
      amount_in: at === 0 ? String(amountIn) : '0',
      min_amount_out: at === best.hops.length - 1 ? least : '0',
    }))
    const routes = [{ pools: steps, amount_in: String(amountIn), min_amount_out: least }]
    return Response.json({ result_code: 0, result_data: { routes, amount_out: String(best.out) } })
  }
}
