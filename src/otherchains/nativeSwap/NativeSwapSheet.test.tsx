import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'

import { NativeSwapSheet } from './NativeSwapSheet.tsx'

test.each([
  ['40', true],
  ['400', false],
])('what Tron burns for a swap of %s TRX is said to be dear: %s', async (amount, isDear) => {
  const { world, account } = await phraseWallet({ with: ['nativeSwaps'] })
  vi.stubGlobal('fetch', world.fetch)
  render(
    <QueryClientProvider client={new QueryClient()}>
      <NativeSwapSheet account={account} chainId="tron" maxRaw={1_000_000_000n} onClose={() => undefined} />
    </QueryClientProvider>,
  )
  fireEvent.change(screen.getByLabelText('Amount in TRX'), { target: { value: amount } })
  fireEvent.click(screen.getByRole('button', { name: 'Get a quote' }))
  await screen.findByText('Check and swap')
  expect(screen.queryByText(/more than half/) !== null).toBe(isDear)
})
