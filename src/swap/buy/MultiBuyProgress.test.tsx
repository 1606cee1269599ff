import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { FeeShort } from '#app/i18n/FeeShort.ts'
import { SlotsContext } from '#app/navigation/useSlot.ts'
import { type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { MultiBuyProgress } from './MultiBuyProgress.tsx'
import type { BuyOrder } from './quoteBuy.ts'
import { coinOf } from './useBuySteps.ts'

const token = coinOf('monad')
const DONE = { is: 'done', hash: `0x${'ab'.repeat(32)}` } as const

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

const loadFeeCoin = async () => ({ dollarsFor: async () => 5, watchFeeCoin: () => () => undefined })

/** One account for each outcome. */
async function buyWith(payingOn: string, outcomes: readonly Outcome[]) {
  const orders = outcomes.map(
    (_, index) =>
      ({ account: { id: `hd:${index}`, index }, token, pay: coinOf(payingOn) }) as unknown as BuyOrder,
  )
  const buy = vi.fn<(order: BuyOrder) => Promise<Outcome>>(
    async ({ account }) => outcomes[account.index] ?? DONE,
  )
  render(
    <QueryClientProvider client={new QueryClient()}>
      <SlotsContext value={{ loadFeeCoin }}>
        <MultiBuyProgress token={token} orders={orders} buy={buy} onClose={() => undefined} />
      </SlotsContext>
    </QueryClientProvider>,
    { reactStrictMode: true },
  )
  await pass(0)
  return buy
}

test('a buy that may still land is open, not failed, and is counted when it lands without being sent again', async () => {
  const checkStatus = vi.fn<() => Promise<typeof DONE | undefined>>(async () => undefined)
  const unsure = {
    is: 'unsure',
    hash: DONE.hash,
    error: new Error('lost'),
    pending: false,
    checkStatus,
  } as const
  const buy = await buyWith('monad', [DONE, unsure, unsent(new Error('refused'))])
  await pass(60_000)
  expect(screen.queryByText(/^Still open: 1 of 3/)).not.toBeNull()

  checkStatus.mockResolvedValue(DONE)
  await pass(60_000)
  expect(screen.queryByText('2 of 3 bought MON')).not.toBeNull()
  expect(buy).toHaveBeenCalledTimes(3)
})

test('a buy from another network has only left', async () => {
  await buyWith('base', [DONE])
  expect(screen.queryByText(/On its way to Monad/)).not.toBeNull()
  expect(screen.queryByText(/^Bought/)).toBeNull()
})

test('an account that an earlier buy stopped isn’t said to have bought nothing', async () => {
  const error = new UserError('It went through after all', { code: 'earlier-landed' })
  await buyWith('monad', [DONE, unsent(error)])
  expect(screen.queryByText('1 of 2 stopped by an earlier buy')).not.toBeNull()
  expect(screen.queryByText(/It went through after all/)).not.toBeNull()
})

test('an account that lacks MON for fees is led to none for the open one', async () => {
  const monad = { id: 'monad', gasToken: { symbol: 'MON', decimals: 18 } }
  await buyWith('monad', [DONE, unsent(new FeeShort(monad, 10n ** 17n))])
  expect(screen.queryByText(/The fee needs 0.1 MON more/)).not.toBeNull()
  expect(screen.queryByRole('button', { name: /MON/ })).toBeNull()
})
