/*
 * Drives the order form through renders and callbacks, to pin down when the book fills the price,
 * when it must not, and which market stays as the list changes. `open` renders once without
 * markets and then with both, so a prefill has to survive until the list arrives.
 */
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { KuruPrefill } from '#trading/panelArgs.ts'

import type { BookMarket } from './ticket.ts'
import { useOrderForm } from './useOrderForm.ts'

const params = { pricePrecision: 100n, sizePrecision: 100n, quoteDecimals: 6 }
const market = (id: string, bestBid: number, bestAsk: number): BookMarket => ({
  id,
  label: id,
  base: id,
  quote: 'USDC',
  bestBid,
  bestAsk,
  params,
})
/**
 * The first bid has more than six significant digits, so filling it shows the rounding:
 * 0.0399612345 becomes 0.0399612.
 */
const [MON, WETH] = [market('mon', 0.0399612345, 0.04), market('weth', 2997, 3003)]

function open(id: string | undefined, prefill?: KuruPrefill) {
  const initialProps = {} as { markets?: BookMarket[] }
  const { result, rerender } = renderHook(({ markets }) => useOrderForm(markets, id, prefill), {
    initialProps,
  })
  rerender({ markets: [MON, WETH] })
  return { result, list: (...markets: BookMarket[]) => rerender({ markets }) }
}

test('the price is filled from the book once, and again for another side or market', () => {
  const { result, list } = open(undefined)
  // The bid moves, but the price is no longer undefined, so it isn't filled again.
  list({ ...MON, bestBid: 0.03 }, WETH)
  expect(result.current).toMatchObject({ price: '0.0399612', isProposed: true })
  act(() => result.current.change({ price: '', size: '5' }))
  // An emptied field is '' and not undefined, which is what keeps the book from refilling it.
  expect(result.current).toMatchObject({ price: '', isProposed: false })
  act(() => result.current.pick('0.0398'))
  expect(result.current).toMatchObject({ price: '0.0398', isProposed: true })
  act(() => result.current.setSide(false))
  // Changing side clears the price only, and a sell takes the ask.
  expect(result.current).toMatchObject({ price: '0.04', size: '5', isProposed: true })
  act(() => result.current.choose('weth'))
  expect(result.current).toMatchObject({ price: '3003', size: '' })
})

test('a proposal fills the ticket, and its market stays while it cannot be read', () => {
  const { result, list } = open('weth', { side: 'SELL', price: '3,100', size: '0.5' })
  // WETH drops out of the list here, and the form goes on with the copy it last showed.
  list(MON)
  expect(result.current).toMatchObject({
    market: WETH,
    isStale: true,
    isBuy: false,
    price: '3100',
    size: '0.5',
  })
})

test('a proposed price that is no plain figure doesn’t become the market’s', () => {
  expect(open('weth', { side: 'sell', price: '4k', size: '0.5' }).result.current).toMatchObject({
    market: WETH,
    price: '',
    size: '0.5',
  })
})

test('a proposal for a market that is not listed fills no other market’s ticket', () => {
  // Falling back to the first market goes through `choose`, which drops the prefilled price and
  // size before the bid is filled in.
  expect(open('doge', { price: '3100', size: '0.5' }).result.current).toMatchObject({
    market: MON,
    price: '0.0399612',
    size: '',
  })
})
