import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { IntentsHeldList } from './IntentsHeldList.tsx'

afterEach(cleanup)

/** NEAR's nodes, with the account's USDC inside the intents contract. A missing answer is a node that is down. */
function show(answers: { held: string[] }) {
  const answer = (method: string) => {
    if (method === 'mt_tokens_for_owner') return answers.held[0] && [{ token_id: 'nep141:meta-pool.near' }]
    if (method === 'mt_batch_balance_of')
      return [answers.held.length > 1 ? answers.held.shift() : answers.held[0]]
    return method === 'ft_metadata' ? { symbol: 'stNEAR', name: 'Staked', decimals: 24 } : undefined
  }
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { id, params } = JSON.parse(body) as { id: unknown; params: { method_name: string } }
    const said = answer(params.method_name)
    if (!said) return new Response('', { status: 503 })
    return Response.json({ jsonrpc: '2.0', id, result: { result: [...utf8ToBytes(JSON.stringify(said))] } })
  })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <IntentsHeldList account={{ nearAddress: 'mira.near' } as WalletAccount} />
    </QueryClientProvider>,
  )
}

test('what can’t be read isn’t missing without a word', async () => {
  const answers: { held: string[] } = { held: [] }
  show(answers)
  const again = await screen.findByRole('button', { name: 'Try again' }, { timeout: 5000 })
  answers.held = [`5${'0'.repeat(24)}`]
  fireEvent.click(again)
  expect(await screen.findByText('stNEAR')).toBeDefined()
  expect(screen.queryByText(/can’t be read right now/)).toBeNull()
})

test('after a refused move the amount is read anew', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined) // where raw errors go
  show({ held: [`5${'0'.repeat(24)}`, `4${'0'.repeat(24)}`] })
  fireEvent.click(await screen.findByRole('button', { name: 'Move to wallet' }))
  expect(await screen.findByText('4', undefined, { timeout: 5000 })).toBeDefined()
})
