import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { type QuoteOptions, useQuote } from './useQuote.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

async function pass(ms: number) {
  for (let left = ms; left >= 0; left -= 100)
    await act(() => vi.advanceTimersByTimeAsync(Math.min(100, left)))
}

function form(options: QuoteOptions<string> = {}) {
  const asked: { amount: bigint; signal: AbortSignal; answer: (quote: string | Promise<string>) => void }[] =
    []
  const { result, rerender } = renderHook(
    ({ amount, frozen }: { amount?: bigint; frozen?: boolean }) =>
      useQuote(
        amount === undefined ? undefined : { amount },
        (input, signal) => new Promise<string>((answer) => asked.push({ ...input, signal, answer })),
        { ...options, frozen: frozen ?? false },
      ),
    { initialProps: {} },
  )
  return { asked, result, type: rerender }
}

test('typing asks once, and a late answer to an earlier amount is never shown', async () => {
  const { asked, result, type } = form()
  expect(result.current.is).toBe('idle')
  for (const amount of [1n, 12n]) type({ amount })
  await pass(400)
  type({ amount: 125n })
  await pass(400)
  expect(asked.map(({ amount, signal }) => [amount, signal.aborted])).toEqual([
    [12n, true],
    [125n, false],
  ])
  asked[1]?.answer('for 125')
  asked[0]?.answer('for 12')
  await pass(0)
  expect(result.current).toMatchObject({ is: 'ready', quote: 'for 125' })

  // Back at the same amount, the old quote has no running expiry and doesn't count either.
  for (const amount of [9n, 125n]) {
    type({ amount })
    expect(result.current).toMatchObject({ is: 'loading', previous: 'for 125' })
    expect(result.current.quote).toBeUndefined()
  }
})

test('an expired quote is replaced, but not under a review', async () => {
  const { asked, result, type } = form({ lifeMs: 5000 })
  type({ amount: 1n, frozen: true })
  await pass(400)
  asked[0]?.answer('first')
  await pass(8000)
  expect([result.current.is, result.current.quote, asked.length]).toEqual(['expired', undefined, 1])
  type({ amount: 1n })
  await pass(200)
  asked[1]?.answer(Promise.reject(new Error('down')))
  await pass(8000)
  expect([result.current.is, asked.length]).toEqual(['failed', 2])
  act(result.current.refresh)
  await pass(0)
  asked[2]?.answer('third')
  await pass(0)
  expect(result.current.quote).toBe('third')
})

test('a failed quote is asked for again by itself, but not under a review, and stays said until there is an answer', async () => {
  const { asked, result, type } = form()
  type({ amount: 1n })
  await pass(400)
  asked[0]?.answer(Promise.reject(new Error('down')))
  type({ amount: 1n, frozen: true })
  await pass(60_000)
  expect(asked).toHaveLength(1)
  type({ amount: 1n })
  await pass(15_100)
  expect([result.current.is, asked.length]).toEqual(['failed', 2])
  // One that answers slowly isn't cut off.
  await pass(20_000)
  expect(asked.map(({ signal }) => signal.aborted)).toEqual([true, false])
  asked[1]?.answer('at last')
  await pass(0)
  expect(result.current).toMatchObject({ is: 'ready', quote: 'at last' })

  type({ amount: 2n })
  expect(result.current.is).toBe('loading')
})

test('while nobody looks, neither an old quote nor a failed one is asked for again, and then at once', async () => {
  const { asked, result, type } = form({ lifeMs: 5000 })
  const hidden = vi.spyOn(document, 'hidden', 'get')
  onTestFinished(() => hidden.mockRestore())
  const see = (isSeen: boolean) => {
    hidden.mockReturnValue(!isSeen)
    act(() => void document.dispatchEvent(new Event('visibilitychange')))
  }
  type({ amount: 1n })
  await pass(400)
  for (const answer of [() => 'first', () => Promise.reject(new Error('down'))]) {
    asked.at(-1)?.answer(answer())
    await pass(0)
    const { length } = asked
    see(false)
    await pass(60_000)
    expect(asked).toHaveLength(length)
    see(true)
    await pass(0)
    expect(asked).toHaveLength(length + 1)
  }
  expect(result.current.quote).toBeUndefined()
})

test('a service whose quotes are stale on arrival is not hammered', async () => {
  const fetchQuote = vi.fn<() => Promise<string>>(async () => 'stale')
  renderHook(() => useQuote(1, fetchQuote, { lifeMs: -1 }))
  await pass(10_000)
  expect(fetchQuote.mock.calls.length).toBeLessThanOrEqual(7)
})
