/*
 * Checks that a typed amount shows only for its own coin, whatever the letter case of the token.
 */
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import { useCoinAmount } from './useCoinAmount.ts'

test('5 of one coin never become 5 of another', () => {
  const { result, rerender } = renderHook(
    ({ coin }) => useCoinAmount(coin, { amount: '5', token: '0xA0b8' }),
    { initialProps: { coin: 'native' } },
  )
  const shownFor = (coin: string) => {
    rerender({ coin })
    return result.current[0]
  }
  expect([shownFor('native'), shownFor('0xa0B8'), shownFor('native')]).toEqual(['', '5', ''])
  // The coin drawn last was `native`, so the 7 belongs to it and replaces the 5.
  act(() => result.current[1]('7'))
  expect([shownFor('native'), shownFor('0xa0B8')]).toEqual(['7', ''])
})
