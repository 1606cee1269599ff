import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import { useProposedAmount } from './useProposedAmount.ts'

const open = (asked?: string) =>
  renderHook(({ held }: { held?: string }) => useProposedAmount(held, '1000', asked), { initialProps: {} })

test.each([
  ['all that is held', '35', undefined, '35'],
  ['the usual amount where there is nothing', '', undefined, '1000'],
  ['what was asked for', '35', '20', '20'],
  ['nothing where nobody named a sum', '35', '', ''],
])('a form begins with %s', (_, held, asked, amount) => {
  const form = open(asked)
  expect(form.result.current.amount).toBe(asked ?? '')
  form.rerender({ held })
  expect(form.result.current).toMatchObject({ amount, isProposed: true })
})

test('what was typed stays, and all that is held follows the balance', () => {
  const form = open()
  act(() => form.result.current.setAmount('5'))
  form.rerender({ held: '35' })
  expect(form.result.current).toMatchObject({ amount: '5', isProposed: false })
  act(() => form.result.current.takeAll())
  expect(form.result.current.amount).toBe('35')
  form.rerender({ held: '30' })
  expect(form.result.current.amount).toBe('30')
})
