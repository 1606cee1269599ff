import { act, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { fakeSockets } from '#trading/testing/FakeSocket.ts'

import { useMarkets } from './feedHooks.ts'
import { HelloMarketList } from './HelloMarketList.tsx'

test('a hundred tickers redraw their rows and not the panel, which closes its socket when it goes', async () => {
  const { last, open } = fakeSockets()
  vi.stubGlobal('WebSocket', function WebSocket() {
    return open()
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const drawn = vi.fn<() => void>()
  function Panel() {
    drawn()
    return <HelloMarketList markets={useMarkets()} chosen={undefined} stale={false} onPick={drawn} />
  }
  const { unmount } = render(<Panel />)
  const symbols = Array.from({ length: 100 }, (_, at) => `S${at}`)
  const sayAll = (channel: string, data: (id: number) => object) =>
    act(() =>
      symbols.forEach((symbol, id) =>
        last().say({ type: 'marketData', channel, data: { symbol, ...data(id) } }),
      ),
    )
  last().open()
  sayAll('instruments', (id) => ({ id, quantityPrecision: 2, pricePrecision: 2, activityStatus: 'ACTIVE' }))
  await screen.findByText('S99')
  expect(last().sent.filter(({ channel }) => channel === 'ticker')).toHaveLength(1)

  drawn.mockClear()
  sayAll('ticker', (id) => ({ markPrice: 500 + id }))
  await screen.findByText('$599.00')
  expect(drawn).not.toHaveBeenCalled()
  unmount()
  expect(last().readyState).toBe(3)
})
