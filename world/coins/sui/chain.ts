/*
 * Plays Sui with two records side by side: the book of payments and a map of coin objects that the
 * GraphQL queries read. Funding writes to both, first the book and then a coin of the amount
 * booked. The Sui modules and the map are set up on first use.
 */
import { randomBytes } from 'node:crypto'

import { base58 } from '@scure/base'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { bookChain, createBook } from '#world/coins/book.ts'

const USDC = {
  asset: '0xdba34672e30cb065b1f93e3ab55318768fd6fef66c15942c9f7cb846e2f900e7::usdc::USDC',
  decimals: 6,
  symbol: 'USDC',
  name: 'USDC',
}

/** Sui behind its GraphQL service, where money lies in coin objects. */
export function suiChain(clock: Clock): Chain {
  const book = createBook(clock, 250, 220_000_000)
  const start = async () => {
    const [{ newCoin, SUI }, { suiQueries }, { normalizeSuiAddress }] = await Promise.all([
      import('./ledger.ts'),
      import('./graphql.ts'),
      import('@mysten/sui/utils'),
    ])
    const coins = new Map<string, ReturnType<typeof newCoin>>()
    return {
      answer: suiQueries(coins, book, [USDC]),
      add: (to: string, amount: bigint, token?: string) => {
        const coin = newCoin(normalizeSuiAddress(to), token ? USDC.asset : SUI, amount)
        coins.set(coin.id, coin)
      },
    }
  }
  let started: ReturnType<typeof start> | undefined
  // The promise is kept, not its result, so callers that come while it loads share one map; a
  // second start would hide coins already added.
  const running = () => (started ??= start())
  const chain = bookChain(book, {
    title: 'Sui',
    symbol: 'SUI',
    decimals: 9,
    tokens: { USDC },
    newId: () => base58.encode(randomBytes(32)),
    answer: async ({ method, body }) => (method === 'POST' ? (await running()).answer(body) : undefined),
  })
  return {
    ...chain,
    fund: async (to, amount, token) => {
      const id = await chain.fund(to, amount, token)
      const { add } = await running()
      // The amount is read back from the book, so coin and payment agree, and no token means SUI.
      add(to, book.find(id)?.amount ?? 0n, token === 'SUI' ? undefined : token)
      return id
    },
  }
}
