import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

import { AssetPicker } from './AssetPicker.tsx'

/** Nobody is asked for what is on other chains. */
function showPicker(
  rows: readonly object[],
  onPick: (row: PortfolioRow) => void,
  client = new QueryClient(),
) {
  useSettingsStore.setState({ privacyMode: true })
  onTestFinished(() => useSettingsStore.setState(DEFAULT_SETTINGS))
  render(
    <QueryClientProvider client={client}>
      <AssetPicker
        account={{ id: 'a' } as WalletAccount}
        portfolio={{ rows, chainErrors: [] } as unknown as Portfolio}
        onPick={onPick}
      />
    </QueryClientProvider>,
  )
}

test('whoever has made all dollars private finds them', () => {
  const client = new QueryClient()
  client.setQueryData(['hidden-balances', 'a'], [{ symbol: 'cUSDC', amount: 20, usd: 20 }])
  showPicker([], () => undefined, client)
  expect(screen.getByText('20 cUSDC')).toBeTruthy()
})

test('of hundreds of tokens a page is drawn, and a search finds the others', () => {
  const rows = Array.from({ length: 300 }, (_, at) => ({
    chainId: 'monad',
    chainName: 'Monad',
    token: {
      chainId: 'monad',
      address: `0x${String(at).padStart(40, '0')}`,
      symbol: `COIN${at}`,
      decimals: 18,
    },
    raw: 1n,
    ui: 1,
    usd: 300 - at,
    acquired: true,
  }))
  const picked: string[] = []
  showPicker(rows, ({ token }) => picked.push(token.symbol))
  const coins = () => screen.getAllByRole('button', { name: /COIN/ })
  expect(coins()).toHaveLength(25)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'coin299' } })
  expect(coins()).toHaveLength(1)
  fireEvent.click(coins()[0] as HTMLElement)
  expect(picked).toEqual(['COIN299'])
})
