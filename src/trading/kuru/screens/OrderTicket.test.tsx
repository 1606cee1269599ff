import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'

import { OrderTicket } from './OrderTicket.tsx'
import { type BookMarket, ticketOf } from './ticket.ts'
import type { KuruDesk } from './useKuruDesk.ts'
import { useOrderForm } from './useOrderForm.ts'

const params = { pricePrecision: 1000n, sizePrecision: 10n, quoteDecimals: 6 }
const market: BookMarket = {
  id: 'ape',
  label: '',
  base: 'APE',
  quote: 'USDC',
  bestBid: 2.5,
  bestAsk: 2.51,
  params,
}
const desk = { action: {}, blocked: false, earlier: undefined } as KuruDesk
const usdc = { token: '0x1', decimals: 6, symbol: 'USDC' } as const

function open(side: string, price: string) {
  const place = vi.fn<() => void>()
  function Ticket() {
    const form = useOrderForm([market], 'ape', { side, price, size: '10' })
    const ticket = ticketOf(market, form, usdc, { free: 1n, wallet: 0n }, () => ({
      price: BigInt(Math.round(Number(form.price) * 1000)),
      size: 100n,
      need: 1n,
      feeBasis: 0n,
      walletNeed: () => 0n,
    }))
    const rates = { maker: '', taker: '' }
    return <OrderTicket {...{ market, form, ticket, desk, rates }} fee="none" onPlace={place} />
  }
  render(<Ticket />)
  fireEvent.click(screen.getByRole('checkbox', { name: /Post only/ }))
  return place
}

test.each([
  ['sell', '0.25', '90% worse', 'down to 0.25 USDC'],
  ['buy', '25.1', '900% worse', 'up to 25.1 USDC'],
])('a slipped price to %s takes a tick, for that price only', async (side, price, title, text) => {
  const place = open(side, price)
  expect(screen.getByRole('alert').textContent).toMatch(`${title} than the best price`)
  expect(screen.getByRole('alert').textContent).toContain(text)
  const button = () => screen.getByRole('button', { name: /^(Buy|Sell) 10 APE at/ })
  expect(button()).toHaveProperty('disabled', true)
  fireEvent.click(screen.getByRole('checkbox', { name: 'Trade at this price' }))
  await confirmReview(/^(Buy|Sell) 10 APE at/)
  expect(place).toHaveBeenCalledOnce()
  fireEvent.change(screen.getByLabelText(/^Price/), { target: { value: side === 'sell' ? '0.2' : '26' } })
  expect(button()).toHaveProperty('disabled', true)
})

test.each([
  ['sell', '2.45'],
  ['buy', '2.55'],
  ['sell', '25'],
])(
  'an order to %s at %s is placed without one, and takes a press right after typing',
  async (side, price) => {
    const place = open(side, price)
    expect(screen.queryByRole('alert')).toBeNull()
    await confirmReview(/^(Buy|Sell) 10 APE at/)
    fireEvent.change(screen.getByLabelText(/^Price/), { target: { value: '2.5' } })
    fireEvent.click(screen.getByRole('button', { name: /^(Buy|Sell) 10 APE at 2\.5/ }))
    expect(place).toHaveBeenCalledTimes(2)
  },
)
