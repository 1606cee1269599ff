/*
 * Keeps Midnight's payments in a book and tells them over a GraphQL socket instead of HTTP.
 * Funding and looking up go through the shared book chain, to which the socket is added. A
 * subscription gets one message per payment and then a closing one with their number; later
 * payments aren't pushed to it.
 */
import { randomBytes } from 'node:crypto'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { bookChain, createBook } from './book.ts'

interface Message {
  id?: string
  type: string
  payload?: { variables?: Record<string, string> }
}

/** An indexer that tells over a socket what an address got, then how far it is. */
export function midnightChain(clock: Clock): Chain {
  const book = createBook(clock, 6_000, 1_900_000)
  const chain = bookChain(book, {
    title: 'Midnight',
    symbol: 'NIGHT',
    decimals: 6,
    newId: () => randomBytes(32).toString('hex'),
    // Requests over HTTP get no answer from this chain.
    answer: () => undefined,
  })
  return {
    ...chain,
    socket:
      ({ send }) =>
      (text) => {
        const { id, type, payload } = JSON.parse(text) as Message
        const tell = (unshieldedTransactions: object) =>
          send(JSON.stringify({ id, type: 'next', payload: { data: { unshieldedTransactions } } }))
        if (type === 'connection_init') send(JSON.stringify({ type: 'connection_ack' }))
        if (type !== 'subscribe') return
        // The first variable counts as the address, whatever its name; the query text isn't read.
        const [address = ''] = Object.values(payload?.variables ?? {})
        // The book lists the newest first; a subscriber hears the oldest first.
        const received = book.of(address).toReversed()
        for (const one of received)
          tell({
            __typename: 'UnshieldedTransaction',
            createdUtxos: [
              { tokenType: '0'.repeat(64), value: one.amount.toString(), intentHash: one.id, outputIndex: 0 },
            ],
            spentUtxos: [],
          })
        // With one payment this says 1. With none it is the sole message and says 0, so a
        // subscriber always learns that the list has ended.
        tell({ __typename: 'UnshieldedTransactionsProgress', highestTransactionId: received.length })
      },
  }
}
