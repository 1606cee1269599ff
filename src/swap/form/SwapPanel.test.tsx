import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { PanelsContext } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { NEAR } from './intentsCoins.ts'
import { SwapPanel } from './SwapPanel.tsx'

afterEach(cleanup)

const [MON, USDC] = ['MON', 'USDC'].map((symbol) =>
  tokensForChain('monad').find((token) => token.symbol === symbol),
)
const portfolioOf = (...rows: object[]) => ({ rows, chainErrors: [] }) as unknown as Portfolio
const dollars = { chainId: 'monad', token: USDC, ui: 250, usd: 250, raw: 250_000_000n }
const coins = { chainId: 'monad', token: MON, ui: 50, usd: 2, raw: 50n * 10n ** 18n }

test('an amount typed before the balances are read stays in its coin, and NEAR Intents waits for them', () => {
  const queries = new QueryClient()
  const panel = (portfolio?: Portfolio) => (
    <QueryClientProvider client={queries}>
      <SwapPanel
        account={{ id: 'a', evmAddress: '0x1', cosmosAddresses: {} } as WalletAccount}
        portfolio={portfolio}
        initialToToken={NEAR.token}
        onClose={() => undefined}
      />
    </QueryClientProvider>
  )
  const { rerender } = render(panel())
  const shown = (portfolio?: Portfolio) => {
    rerender(panel(portfolio))
    expect(screen.getByRole('button', { name: /^Pay with/ }).textContent).toContain('MON')
    const quote = screen.getByRole<HTMLButtonElement>('button', { name: 'Get a quote' })
    return [quote.disabled, quote.closest('form')?.textContent]
  }
  fireEvent.change(screen.getByLabelText('You pay'), { target: { value: '25' } })
  expect(shown()).toEqual([true, expect.stringContaining('Reading your balances…')])
  const silent = { ...portfolioOf(), chainErrors: [{ chainId: 'monad', error: 'HTTP 502' }] } as Portfolio
  expect(shown(silent)).toEqual([true, expect.stringContaining('Your MON balance can’t be read right now.')])
  expect(shown(portfolioOf(dollars))).toEqual([true, expect.stringContaining('There isn’t enough MON.')])
  expect(shown(portfolioOf(dollars, coins))).toEqual([false, expect.not.stringContaining('balance')])
})

test('who has an address on Solana alone begins with coins of Solana', () => {
  render(
    <QueryClientProvider client={new QueryClient()}>
      <SwapPanel
        account={{ id: 'b', evmAddress: '', solanaAddress: 'So1', cosmosAddresses: {} } as WalletAccount}
        portfolio={portfolioOf()}
        onClose={() => undefined}
      />
    </QueryClientProvider>,
  )
  const [pay, receive] = [/^Pay with/, /^You receive/].map((name) => screen.getByRole('button', { name }))
  expect([pay?.textContent, receive?.textContent]).toEqual([
    expect.stringContaining('Solana'),
    expect.stringContaining('Solana'),
  ])
})

test.each([
  ['USDT on Tron alone is led to who swaps it', 20, /^Coins of other networks/],
  ['nothing is led to an address', 0, 'Receive'],
])('who has %s', (_, amount, way) => {
  const queries = new QueryClient()
  const { moneroLws } = useSettingsStore.getState()
  queries.setQueryData(['external-balances', 'c', undefined, moneroLws], [{ symbol: 'USDT', amount }])
  render(
    <QueryClientProvider client={queries}>
      <PanelsContext value={{ has: () => true, open: () => undefined, close: () => undefined }}>
        <SwapPanel
          account={{ id: 'c', evmAddress: '0x1', cosmosAddresses: {} } as WalletAccount}
          portfolio={portfolioOf()}
          onClose={() => undefined}
        />
      </PanelsContext>
    </QueryClientProvider>,
  )
  const names = ['Receive', /^Coins of other networks/]
  expect(names.filter((name) => screen.queryByRole('button', { name }))).toEqual([way])
})
