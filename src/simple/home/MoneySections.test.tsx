import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { GroupedPortfolio, HoldingGroup } from '#portfolio/core/groupPortfolio.ts'

import { MoneySections } from './MoneySections.tsx'

test('hundreds of unknown coins come a few at a time, and go again', () => {
  const memes = Array.from(
    { length: 40 },
    (_, at) => ({ id: `m${at}`, symbol: `MEME${at}`, rows: [], usd: null, ui: 1 }) as unknown as HoldingGroup,
  )
  const groups = { cash: [], earning: [], crypto: [], memes, memesUsd: 0 } as unknown as GroupedPortfolio
  render(
    <MoneySections groups={groups} hidden={false} onOpen={() => undefined}>
      {null}
    </MoneySections>,
  )
  const rows = () => screen.getAllByRole('button', { name: /^MEME/ }).length
  expect(rows()).toBe(8)
  fireEvent.click(screen.getByRole('button', { name: /32/ }))
  expect(rows()).toBe(33)
  fireEvent.click(screen.getByRole('button', { name: /\b7\b/ }))
  expect(rows()).toBe(40)
  fireEvent.click(screen.getAllByRole('button').at(-1) as HTMLElement)
  expect(rows()).toBe(8)
})

test.each([
  [0, 4],
  [3, 4],
  [6, 6],
])('while it is read, money of %i coins has the place of %i', (held, places) => {
  const crypto = Array.from(
    { length: held },
    (_, at) =>
      ({ id: `c${at}`, symbol: `C${at}`, rows: [], chains: [], usd: 1, ui: 1 }) as unknown as HoldingGroup,
  )
  const groups = { cash: [], earning: [], crypto, memes: [], cashUsd: 0 } as unknown as GroupedPortfolio
  const { container } = render(
    <MoneySections groups={groups} isComing hidden={false} onOpen={() => undefined}>
      {null}
    </MoneySections>,
  )
  expect(container.querySelectorAll('.z-row')).toHaveLength(places)
})
