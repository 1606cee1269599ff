import { Panic } from '#world/coins/journal.ts'
import type { Near } from '#world/coins/near/chain.ts'
import type { Receipt } from '#world/coins/near/ledger.ts'

export interface Pool {
  feePips: number
  /** By token contract. */
  reserves: Readonly<Record<string, bigint>>
}

/** What `ft_on_transfer` is told. */
export interface Arrival {
  sender_id: string
  amount: string
  msg: string
}

export type Pools = ReturnType<typeof createPools>

/** The constant-product pools of one exchange, whose account really holds the tokens. */
export function createPools(near: Near, exchange: string) {
  const store = near.store<Pool>()
  near.credit(exchange, 10n ** 24n)
  const get = (id: string) => {
    const pool = store.get(id)
    if (!pool) throw new Panic('E403: pool not exist')
    return pool
  }
  return {
    get,
    entries: store.entries,
    /** Also resets a pool that exists. */
    seed: (id: string, pool: Pool) => {
      for (const [token, amount] of Object.entries(pool.reserves))
        near.tokens.get(token)?.mint(exchange, amount - (store.get(id)?.reserves[token] ?? 0n))
      store.set(id, pool)
    },
    swap: (id: string, tokenIn: string, amountIn: bigint): { token: string; amount: bigint } => {
      const { feePips, reserves } = get(id)
      const reserveIn = reserves[tokenIn]
      const [token, reserveOut] = Object.entries(reserves).find(([other]) => other !== tokenIn) ?? []
      if (reserveIn === undefined || !token || !reserveOut) throw new Panic('E102: invalid token id')
      const net = (amountIn * BigInt(1_000_000 - feePips)) / 1_000_000n
      const amount = (reserveOut * net) / (reserveIn + net)
      store.set(id, { feePips, reserves: { [tokenIn]: reserveIn + amountIn, [token]: reserveOut - amount } })
      return { token, amount }
    },
  }
}

/** As on NEAR, the swap stands when the payout fails: an account that isn't registered loses its output. */
export function payOut(receipt: Receipt, token: string, to: string, amount: bigint): void {
  receipt.call(token, 'ft_transfer', { receiver_id: to, amount: String(amount) }, 1n)
}
