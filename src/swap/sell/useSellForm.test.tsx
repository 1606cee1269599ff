import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import { SOL_NATIVE_MINT } from '#core/chains/nativeToken.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'
import { fromOptions } from '#swap/form/fromOptions.ts'

import { useSellForm } from './useSellForm.ts'

const held = (address: string, ui: number) =>
  ({
    chainId: 'solana',
    token: { chainId: 'solana', address, symbol: 'SOL', decimals: 9 },
    raw: BigInt(ui) * 10n ** 9n,
    ui,
    usd: ui * 100,
  }) as PortfolioRow

test('SOL and wrapped SOL are two balances, and each can be chosen', () => {
  const rows = [held(SOL_NATIVE_MINT, 7), held('native', 2)]
  expect(fromOptions(rows, [], 'monad').filter(({ symbol }) => symbol === 'SOL')).toMatchObject([
    { address: SOL_NATIVE_MINT },
    { address: 'native' },
  ])
  const { result } = renderHook(() => useSellForm({ rows } as unknown as Portfolio))
  act(() => result.current.choose(rows[1]?.token))
  expect(result.current.row?.ui).toBe(2)
})

test.each([
  ['“Max”', undefined],
  ['a proposal to sell all', '6.99'],
])('after %s the amount follows the balance, and another coin keeps it', (_, proposed) => {
  const rows = (ui: number) =>
    ({ rows: [held(SOL_NATIVE_MINT, ui), held('native', 2)] }) as unknown as Portfolio
  const [initial] = rows(7).rows
  const form = renderHook((portfolio: Portfolio) => useSellForm(portfolio, initial, proposed), {
    initialProps: rows(7),
  })
  if (!proposed) act(() => form.result.current.takeAll())
  form.rerender(rows(6))
  expect(form.result.current.amount).toBe('5.99')
  act(() => form.result.current.choose(rows(6).rows[1]?.token))
  expect(form.result.current).toMatchObject({ amount: '5.99', isOver: true })
})
