/*
 * Serves the reading half of a Monero light wallet from a plain book of balances. Funding puts
 * payments into the book, and the wallet's calls for height, totals and history read them back by
 * address. No view key is used, and there is no call for sending.
 */
import { randomBytes } from 'node:crypto'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { bookChain, createBook, type Landed } from './book.ts'

/** A light-wallet server: it sees what an account got. Rings and their signatures, which sending needs, are not made here. */
export function moneroChain(clock: Clock): Chain {
  const book = createBook(clock, 120_000, 3_580_000)
  return bookChain(book, {
    title: 'Monero',
    symbol: 'XMR',
    decimals: 12,
    newId: () => randomBytes(32).toString('hex'),
    answer: ({ method, path, body }) => {
      // Comes before the method test, so this is answered for GET and POST alike.
      if (path === '/get_height') return Response.json({ height: book.height(), status: 'OK' })
      if (method !== 'POST') return undefined
      const { address = '' } = JSON.parse(body) as { address?: string }
      // The scanned heights equal the chain's height, so a wallet sees itself as up to date.
      const scanned = {
        blockchain_height: book.height(),
        scanned_block_height: book.height(),
        scanned_height: book.height(),
        start_height: book.height() - 1,
      }
      // The balance stands in for the sum received, which holds as long as nothing leaves the
      // address.
      const total_received = book.balance(address).toString()
      switch (path) {
        case '/login':
          return Response.json({ new_address: false, generated_locally: true, ...scanned })
        case '/get_address_info':
          return Response.json({
            locked_funds: '0',
            total_received,
            total_sent: '0',
            spent_outputs: [],
            ...scanned,
          })
        case '/get_address_txs':
          return Response.json({ total_received, transactions: book.of(address).map(entry), ...scanned })
        default:
          return undefined
      }
    },
  })
}

/**
 * The `id` is just the place in this answer, newest first: a payment at 0 moves to 1 when another
 * lands. `hash` is what stays the same.
 */
const entry = ({ id, amount, height, atMs }: Landed, index: number) => ({
  id: index,
  hash: id,
  timestamp: new Date(atMs).toISOString(),
  total_received: amount.toString(),
  total_sent: '0',
  unlock_time: 0,
  height,
  coinbase: false,
  mempool: false,
})
