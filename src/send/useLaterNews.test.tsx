import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import type { Ending, Flow } from '#app/ui/flow/flow.ts'
import { currentToasts } from '#app/ui/toast.ts'
import { chainById } from '#core/chains/chains.ts'
import type { Done } from '#lib/outcome.ts'

import type { Transfer } from './adapters/transferAdapter.ts'
import { useLaterNews } from './useLaterNews.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.runAllTimers()
  vi.useRealTimers()
})

const SAM = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'

/** Leaves the screen of a payment that may have landed, while the network stays silent for two looks. */
function leave(network: string, ending: Ending<Done>): void {
  const checkStatus = vi
    .fn<() => Promise<Ending<Done> | undefined>>(async () => ending)
    .mockRejectedValueOnce(new Error('no answer'))
    .mockResolvedValueOnce(undefined)
  const plan = { chain: chainById(network), to: SAM } as Partial<Transfer> as Transfer
  const now: Flow<Transfer, Done> = {
    at: 'ended',
    plan,
    ending: { is: 'unsure', hash: 'h', sinceMs: 0, checkStatus },
  }
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
  )
  const words = () => ({ to: 'Sam', sum: '1 SOL' })
  renderHook(() => useLaterNews(now, words), { wrapper }).unmount()
}

const news = () => currentToasts().map(({ text }) => text)

test.each<[Ending<Done>, string]>([
  [{ is: 'done', result: { is: 'done', hash: 'h' } }, '1 SOL reached Sam'],
  [{ is: 'unsent', why: '' }, 'Nothing was sent to Sam. Your 1 SOL is where it was.'],
  [{ is: 'reverted' }, '1 SOL didn’t reach Sam. Only the fee is gone.'],
])('who left too early hears of it: %o', async (ending, text) => {
  leave('solana', ending)
  await vi.advanceTimersByTimeAsync(50_000)
  expect(news()).toEqual([])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(news()).toEqual([text])
})

test('a locked wallet tells nothing, and payments that home follows are told there', async () => {
  leave('solana', { is: 'done', result: { is: 'done', hash: 'h' } })
  leave('base', { is: 'done', result: { is: 'done', hash: 'h' } })
  await sessionHooks.lock.run(0)
  await vi.advanceTimersByTimeAsync(300_000)
  expect(news()).toEqual([])
})
