import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { type HiddenFunds, useHiddenByDefault } from './useHiddenByDefault.ts'

test('an amount is hidden by itself only where the private balance covers it, and never on the last page', async () => {
  const funds = vi.fn<HiddenFunds>((to) => Promise.resolve(to === 'mira' ? 20 : 0))
  const { result, rerender } = renderHook(
    ({ to, amount, mayChange }: { to: string; amount: number; mayChange: boolean }) =>
      useHiddenByDefault(funds, { to, amount }, mayChange),
    { initialProps: { to: 'mira', amount: 20, mayChange: true } },
  )
  const hides = () => result.current[0]
  await waitFor(() => expect(hides()).toBe(true))
  rerender({ to: 'mira', amount: 21, mayChange: true })
  expect(hides()).toBe(false)
  rerender({ to: 'mira', amount: 20, mayChange: false })
  expect(hides()).toBe(false)
  rerender({ to: 'noah', amount: 1, mayChange: true })
  await waitFor(() => expect(funds).toHaveBeenCalledWith('noah'))
  expect(hides()).toBe(false)
  act(() => result.current[1](true))
  expect(hides()).toBe(true)
})
