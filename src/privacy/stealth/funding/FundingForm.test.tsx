import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { phraseWallet } from '#chains/testing/phraseWallet.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import type { FundingTarget } from './monFunding.ts'
import { MonFundingSection } from './MonFundingSection.tsx'

afterEach(cleanup)

async function open(target: Partial<FundingTarget> = {}) {
  const { world, account, payer } = await phraseWallet({ with: ['intents'] })
  vi.stubGlobal('fetch', world.fetch)
  Object.assign(keyring, {
    getStealthViewCredentials: (id: string) => payer.keyring.getStealthViewCredentials(id),
  })
  world.price('MON', 1)
  world.price('ETH', 2000)
  const eth = {
    chainId: 'base',
    chainName: 'Base',
    token: { chainId: 'base', address: 'native', symbol: 'ETH', decimals: 18 },
    raw: 10n ** 18n,
    ui: 1,
    usd: 2000,
  } as PortfolioRow
  render(
    <QueryClientProvider client={new QueryClient()}>
      <MonFundingSection
        account={account}
        portfolio={{ rows: [eth] } as unknown as Portfolio}
        target={{ address: someone(), label: 'this payment', ...target }}
        onClose={() => undefined}
      />
    </QueryClientProvider>,
  )
  return world
}
const type = async (amount: string) =>
  fireEvent.change(await screen.findByLabelText('Pay with', { selector: 'input' }), {
    target: { value: amount },
  })
const seePrice = () => screen.findByRole<HTMLButtonElement>('button', { name: 'See the price' })

test('after the price has moved, trying again shows the new one', async () => {
  const world = await open()
  await type('0.1')
  fireEvent.click(await seePrice())
  await screen.findByRole('button', { name: 'Pay 0.1 ETH' })
  world.price('ETH', 1800)
  await confirmReview('Pay 0.1 ETH')
  expect(await screen.findByText(/The price moved by more than 3%/)).toBeTruthy()
  fireEvent.click(await screen.findByRole('button', { name: 'Try again' }))
  await confirmReview('Pay 0.1 ETH')
  expect(await screen.findByText(/^0.1 ETH → ≈ 1\d\d/)).toBeTruthy()
})

test('no order is made for all of a coin that has to pay for its own transfer', async () => {
  await open()
  await type('1')
  expect(await screen.findAllByText('Leave a little ETH for the network fee.')).toBeTruthy()
  await type('0.9')
  expect(screen.queryByText('Leave a little ETH for the network fee.')).toBeNull()
})

test('MON that can’t leave its address again takes a tick', async () => {
  await open({ label: 'your mail key', keepsMon: true })
  await type('0.1')
  fireEvent.click(await seePrice())
  const pay = await screen.findByRole('button', { name: 'Pay 0.1 ETH' })
  expect(pay.getAttribute('aria-disabled')).toBe('true')
  fireEvent.click(screen.getByLabelText(/MON may stay there for good/))
  await confirmReview('Pay 0.1 ETH')
  expect(await screen.findByText(/^0.1 ETH → ≈ 1\d\d/)).toBeTruthy()
})
