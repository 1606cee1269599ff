import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { AssetPicker } from './AssetPicker.tsx'

test('of hundreds of tokens a page is drawn, and a search finds the others', () => {
  // Nobody is asked for what is on other chains.
  useSettingsStore.setState({ privacyMode: true })
  onTestFinished(() => useSettingsStore.setState(DEFAULT_SETTINGS))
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
  const portfolio = { rows, chainErrors: [] } as unknown as Portfolio
  render(
    <QueryClientProvider client={new QueryClient()}>
      <AssetPicker
        account={{ id: 'a' } as WalletAccount}
        portfolio={portfolio}
        onPick={({ token }) => picked.push(token.symbol)}
      />
    </QueryClientProvider>,
  )
  const coins = () => screen.getAllByRole('button', { name: /COIN/ })
  expect(coins()).toHaveLength(25)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'coin299' } })
  expect(coins()).toHaveLength(1)
  fireEvent.click(coins()[0] as HTMLElement)
  expect(picked).toEqual(['COIN299'])
})
