import { Panic } from '#world/coins/journal.ts'
import type { Near } from '#world/coins/near/chain.ts'

import { type Arrival, createPools, payOut, type Pools } from './pools.ts'

export const DCL = 'dclv2.ref-labs.near'

export interface Dcl extends Pools {
  /** A swap takes at most this much of its input and gives the rest back, as when liquidity runs out. */
  mostInput?: bigint | undefined
}

interface Swap {
  pool_ids: string[]
  output_token: string
  min_output_amount: string
}

interface QuoteArgs extends Omit<Swap, 'min_output_amount'> {
  input_token: string
  input_amount: string
}

export const dclPoolId = (a: string, b: string, feePips: number) =>
  `${[a, b].toSorted().join('|')}|${feePips}`

/** Rhea's concentrated-liquidity exchange, with all liquidity over the full range. */
export function deployDcl(near: Near): Dcl {
  const dcl: Dcl = createPools(near, DCL)
  const walk = (poolIds: string[], token: string, amount: bigint, wanted: string) => {
    const out = poolIds.reduce((held, id) => dcl.swap(id, held.token, held.amount), { token, amount })
    if (out.token !== wanted) throw new Panic('E206: invalid output token')
    return out.amount
  }
  near.deploy(DCL, {
    views: {
      get_pool: ({ pool_id }: { pool_id: string }) => {
        const [liquidity] = Object.values(dcl.get(pool_id).reserves)
        return { pool_id, state: 'Running', liquidity: String(liquidity), current_point: 0 }
      },
      quote: ({ pool_ids, input_token, output_token, input_amount }: QuoteArgs) => ({
        amount: String(near.simulate(() => walk(pool_ids, input_token, BigInt(input_amount), output_token))),
        tag: null,
      }),
    },
    calls: {
      ft_on_transfer: ({ sender_id, amount, msg }: Arrival, receipt) => {
        const { pool_ids, output_token, min_output_amount } = (JSON.parse(msg) as { Swap: Swap }).Swap
        const { mostInput = BigInt(amount) } = dcl
        const used = mostInput < BigInt(amount) ? mostInput : BigInt(amount)
        const out = walk(pool_ids, receipt.predecessor, used, output_token)
        if (out < BigInt(min_output_amount)) throw new Panic('E204: slippage error')
        payOut(receipt, output_token, sender_id, out)
        return String(BigInt(amount) - used)
      },
    },
  })
  return dcl
}
