import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'

import { NativeSwapSheet } from './NativeSwapSheet.tsx'

test.each([
  ['40', 1n, [/more than half/]],
  ['400', 1n, []],
  ['400', 10n, [/^You would lose 9\d/]],
])('a swap of %s TRX, of which the router pays 1/%s, is warned of: %s', async (amount, cut, said) => {
  const { world, account } = await phraseWallet({ with: ['nativeSwaps'] })
  // Home hasn't read a price yet.
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const answer = await world.fetch(url, init)
    if (!url.endsWith('/quote')) return answer
    const quote = await answer.json()
    const { currencyOut } = quote.details
    currencyOut.amount = String(BigInt(currencyOut.amount) / cut)
    return Response.json(quote)
  })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <NativeSwapSheet account={account} chainId="tron" maxRaw={1_000_000_000n} onClose={() => undefined} />
    </QueryClientProvider>,
  )
  fireEvent.change(screen.getByLabelText('Amount in TRX'), { target: { value: amount } })
  fireEvent.click(screen.getByRole('button', { name: 'Get a quote' }))
  await screen.findByText('Check and swap')
  const warnings = [/more than half/, /^You would lose 9\d/]
  expect(warnings.filter((text) => screen.queryByText(text))).toEqual(said)
})
