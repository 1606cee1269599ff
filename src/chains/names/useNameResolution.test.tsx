import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import type { resolveName } from './resolveName.ts'
import { useNameResolution } from './useNameResolution.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
})

test('only the last name is looked up, and a late answer counts for nothing', async () => {
  const answers: ((address: string | null) => void)[] = []
  const resolve = vi.fn<typeof resolveName>(() => new Promise((answer) => answers.push(answer)))
  const { result, rerender } = renderHook(({ text }) => useNameResolution(text, 'evm', resolve), {
    initialProps: { text: 'mi.eth' },
  })
  await vi.advanceTimersByTimeAsync(300)
  rerender({ text: 'mira.eth' })
  await vi.advanceTimersByTimeAsync(350)
  expect(resolve.mock.calls).toEqual([['mira.eth', 'evm']])

  rerender({ text: 'mira2.eth' })
  answers[0]?.('0x71C7656EC7ab88b098defB751B7401B5f6d8976F')
  await vi.advanceTimersByTimeAsync(350)
  expect(result.current).toMatchObject({ resolving: true, address: null })
  answers[1]?.(null)
  await vi.advanceTimersByTimeAsync(0)
  rerender({ text: 'mira2.eth' })
  expect(result.current).toEqual({ resolving: false, address: null, notFound: true, kind: 'ens' })

  // Without another keystroke, as when the connection is back.
  await vi.advanceTimersByTimeAsync(5000)
  answers[2]?.('0x71C7656EC7ab88b098defB751B7401B5f6d8976F')
  await vi.advanceTimersByTimeAsync(60_000)
  rerender({ text: 'mira2.eth' })
  expect(result.current).toMatchObject({ address: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F' })
  expect(resolve).toHaveBeenCalledTimes(3)
})

test('a name of another network is not looked up', async () => {
  const resolve = vi.fn<typeof resolveName>()
  const { result } = renderHook(() => useNameResolution('sam.sol', 'evm', resolve))
  await vi.advanceTimersByTimeAsync(350)
  expect(result.current).toEqual({ resolving: false, address: null, notFound: false, kind: 'sns' })
  expect(resolve).not.toHaveBeenCalled()
})
