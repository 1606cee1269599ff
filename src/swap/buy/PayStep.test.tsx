import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { TokenHit } from '#portfolio/search/core/tokenSearchResult.ts'

import { PayStep } from './PayStep.tsx'

const rowOf = (chainId: string, symbol: string, usd: number) => ({
  chainId,
  chainName: chainId,
  ui: 100,
  usd,
  raw: 100_000_000n,
  token: { chainId, symbol, address: symbol, decimals: 6 },
})
const portfolioOf = (rows: object[], more: Partial<Portfolio> = {}) =>
  ({ rows, chainErrors: [], ...more }) as unknown as Portfolio

const step = (portfolio?: Portfolio) => (
  <QueryClientProvider client={new QueryClient()}>
    <PayStep
      account={{ id: 'a', evmAddress: '0x1' } as WalletAccount}
      portfolio={portfolio}
      token={{ chainId: 'monad', symbol: 'OWL', address: '0x2', decimals: 18 } as TokenHit}
      initialPay={undefined}
      initialAmount={undefined}
      why={undefined}
      onBack={() => undefined}
      onClose={() => undefined}
    />
  </QueryClientProvider>
)

test('an amount that was typed before the balances were read gets the usual coin, and keeps it', () => {
  const { rerender } = render(step())
  const shown = (portfolio?: Portfolio) => {
    rerender(step(portfolio))
    const [coin, quote] = [/^Pay with/, 'Get a quote'].map((name) =>
      screen.getByRole<HTMLButtonElement>('button', { name }),
    )
    return [coin?.textContent, quote?.disabled, screen.getByLabelText<HTMLInputElement>(/^Amount/).value]
  }
  fireEvent.change(screen.getByLabelText(/^Amount/), { target: { value: '25' } })
  const reading = [expect.stringContaining('Reading your balances…'), true, '25']
  expect(shown()).toEqual(reading)
  const dust = rowOf('base', 'DUST', 1)
  expect(shown(portfolioOf([dust], { pendingChains: ['monad'] }))).toEqual(reading)
  const silent = portfolioOf([], { chainErrors: [{ chainId: 'monad', error: 'HTTP 502' }] })
  expect(shown(silent)).toEqual([expect.stringContaining('No coins found so far'), true, '25'])
  const paying = [expect.stringContaining('USDC'), false, '25']
  expect(shown(portfolioOf([dust, rowOf('monad', 'USDC', 100)]))).toEqual(paying)
  expect(shown(portfolioOf([{ ...dust, usd: 900 }, rowOf('monad', 'USDC', 100)]))).toEqual(paying)
})

test('after "Max" the amount follows the balance, of which some may buy the fee’s coin', () => {
  const usdc = rowOf('monad', 'USDC', 100)
  const { rerender } = render(step(portfolioOf([usdc])))
  fireEvent.click(screen.getByRole('button', { name: 'Max' }))
  rerender(step(portfolioOf([{ ...usdc, ui: 95, raw: 95_000_000n }])))
  expect(screen.getByLabelText<HTMLInputElement>(/^Amount/).value).toBe('95')
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Get a quote' }).disabled).toBe(false)
})
