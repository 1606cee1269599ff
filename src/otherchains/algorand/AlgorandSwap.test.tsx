/*
 * Runs the swap screen against a simulated router and checks what it says about a coin without a
 * price of its own. The router's claim may raise a warning about a loss, but the coin must be
 * shown by its id.
 */
import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { phraseWallet } from '#chains/testing/phraseWallet.ts'

import { AlgorandSwap } from './AlgorandSwap.tsx'

/**
 * An id outside the wallet's known assets, so nothing vouches for its name.
 */
const MOON = 900_000_001n

test.each([
  ['all', 1n, false],
  ['a tenth', 10n, true],
])(
  'a router that delivers %s of a coin that isn’t held doesn’t say what that is worth',
  async (_, cut, isPoor) => {
    // The wallet is funded with 20 ALGO, so that the 10 paid below are covered.
    const { world, account } = await phraseWallet({ with: ['algorandRouter'] })
    await world.fund('algorand', account.algorandAddress, '20')
    // Only quotes are altered, and all other requests pass through. The quoted output is a whole
    // number of base units, so it is divided as a bigint: a cut of 1 leaves it as it was, a cut of
    // 10 leaves a tenth.
    vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
      const answer = await world.fetch(url, init)
      if (!url.includes('/fetchQuote')) return answer
      const quote = await answer.json()
      return Response.json({ ...quote, quote: String(BigInt(quote.quote) / cut) })
    })
    const client = new QueryClient()
    const algo = { symbol: 'ALGO', name: 'Algorand', amount: 20, usd: 4, change24h: null }
    client.setQueryData(['external-balances', account.id], [algo])
    // At 0.2 dollars each, the 10 ALGO paid are worth 2 dollars. A tenth delivered is worth about
    // 0.2, a loss of 90%.
    world.price('ALGO', 0.2)
    render(
      <QueryClientProvider client={client}>
        <AlgorandSwap
          account={account}
          accountType="pera"
          initialFrom={0n}
          initialTo={MOON}
          onClose={() => undefined}
        />
      </QueryClientProvider>,
    )
    fireEvent.change(await screen.findByLabelText('You pay'), { target: { value: '10' } })
    fireEvent.click(await screen.findByRole('button', { name: 'Get a quote' }))
    await screen.findByRole('button', { name: /^Swap 10 ALGO/ })
    // Anybody can name a coin MOON.
    expect(screen.getByText(String(MOON))).toBeTruthy()
    // The full delivery must raise no such warning, so the check runs in both directions.
    expect(screen.queryByText(/You would lose 90/) !== null).toBe(isPoor)
  },
)
