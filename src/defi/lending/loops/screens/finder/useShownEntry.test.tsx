import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { BoardEntry } from '#defi/lending/loops/core/model/buildLoopBoard.ts'

import type { Wanted } from './FinderInputs.tsx'
import { useShownEntry } from './useShownEntry.ts'

const wanted = { horizonDays: 30, marketId: undefined } as Wanted
const rank = (...ids: string[]) => ids.map((id) => ({ pick: { market: { id } } }) as BoardEntry)

interface Props {
  ids: string[]
  want?: Wanted
  frozen?: boolean
}

test('a new ranking doesn’t take the market away that is on the screen', () => {
  const { result, rerender } = renderHook(
    ({ ids, want = wanted, frozen = false }: Props) => useShownEntry(rank(...ids), want, frozen),
    { initialProps: { ids: ['a', 'b'] } as Props },
  )
  const shown = () => result.current?.pick.market.id
  rerender({ ids: ['b', 'a'] })
  expect(shown()).toBe('a')
  rerender({ ids: ['b', 'c'], frozen: true })
  expect(shown()).toBe('a')
  rerender({ ids: ['b', 'c'] })
  expect(shown()).toBe('b')
  rerender({ ids: ['c', 'b'], want: { ...wanted, horizonDays: 90 } })
  expect(shown()).toBe('c')
  rerender({ ids: ['c', 'b'], want: { ...wanted, marketId: 'b' } })
  expect(shown()).toBe('b')
})
