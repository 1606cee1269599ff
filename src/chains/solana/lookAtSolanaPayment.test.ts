import { expect, test, vi } from 'vitest'

import { activeChain } from '#chains/activeChain.ts'
import { REMEMBERED_MS } from '#chains/agreed.ts'
import type { Payment } from '#chains/payments.ts'

import { lookAtSolanaPayment, MAY_LAND_MS } from './lookAtSolanaPayment.ts'

const LANDED = { err: null, confirmationStatus: 'finalized' }
const REVERTED = { ...LANDED, err: { InstructionError: [0, { Custom: 1 }] } }
const SEEN = { err: null, confirmationStatus: 'processed' }

test.each([
  ['every node says that it is unknown', [null, null], MAY_LAND_MS, 'expired'],
  ['it is still young', [null, null], 0, 'pending'],
  ['one node lags behind what has landed', [null, LANDED], MAY_LAND_MS, 'done'],
  ['one node lags behind what has failed', [null, REVERTED], MAY_LAND_MS, 'reverted'],
  ['one node has just seen it', [null, SEEN], MAY_LAND_MS, 'pending'],
  ['one node is silent', [null, 'down'], MAY_LAND_MS, 'expired'],
  ['the nodes may have dropped its block', [null, null], REMEMBERED_MS, 'over'],
  ['one node has kept its block', [null, LANDED], REMEMBERED_MS, 'done'],
])('a payment of another page, when %s', async (_, answers, ageMs, is) => {
  const rpcs = answers.map((__, at) => `https://node${at}.test`)
  vi.stubGlobal('fetch', async (url: string) => {
    const answer = answers[rpcs.findIndex((rpc) => url.startsWith(rpc))]
    if (answer === 'down') return new Response('', { status: 503 })
    return Response.json({ result: { context: { slot: 9 }, value: [answer] } })
  })
  const payment = { hash: 'h', at: Date.now() - ageMs - 1 } as Payment
  expect(await lookAtSolanaPayment({ ...activeChain('solana'), rpcs }, payment)).toEqual({ is })
})
