/*
 * Funds an address, then subscribes over a WebSocket and checks the two messages that come back:
 * the payment first, the progress after it. The funding has to come before the subscription,
 * because the chain tells what its book holds at that moment.
 */
import { expect, test } from 'vitest'
import { WebSocket } from 'ws'

import { createWorld } from '#world/world.ts'

/**
 * The address is passed as a variable, which is where the chain looks for it.
 */
const QUERY = `subscription($a: UnshieldedAddress!) { unshieldedTransactions(address: $a, transactionId: 0) {
  ... on UnshieldedTransaction { createdUtxos { tokenType value intentHash outputIndex } }
  ... on UnshieldedTransactionsProgress { highestTransactionId } } }`

test('midnight: what an address got is told over a socket, then how far that reaches', async () => {
  const world = await createWorld()
  const { origin, close } = await world.listen()
  await world.fund('midnight', 'mn_addr1friend', '7.5')
  const socket = new WebSocket(`${origin.replace('http', 'ws')}/x/midnight`, 'graphql-transport-ws')
  const heard: unknown[] = []
  // The subscription waits for the acknowledgement. `push` returns the new length, so the second
  // message ends the wait; 7.5 with 6 decimals arrives as 7500000.
  await new Promise<void>((resolve, reject) => {
    socket.on('error', reject)
    socket.on('open', () => socket.send(JSON.stringify({ type: 'connection_init' })))
    socket.on('message', (data: Buffer) => {
      const { type, payload } = JSON.parse(data.toString()) as { type: string; payload: { data: object } }
      const variables = { a: 'mn_addr1friend' }
      if (type === 'connection_ack')
        socket.send(JSON.stringify({ id: '1', type: 'subscribe', payload: { query: QUERY, variables } }))
      else if (heard.push(payload.data) === 2) resolve()
    })
  })
  close()
  expect(heard).toMatchObject([
    { unshieldedTransactions: { createdUtxos: [{ value: '7500000' }] } },
    { unshieldedTransactions: { highestTransactionId: 1 } },
  ])
})
