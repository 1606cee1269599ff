import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { intentsLedger } from '#intents/intentsLedger.ts'
import type { Payer } from '#intents/payIntentsDeposit.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { IntentsSwapOrder } from './IntentsSwapOrder.tsx'

afterEach(() => void vi.unstubAllGlobals())

test('a deposit that didn’t go out can be sent from the same page', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const account = { id: 'a', evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F' } as WalletAccount
  const order = {
    depositAddress: '0x8ba1f109551bD432803012645Ac136ddd64DBA72',
    from: 'MON',
    fromChain: 'Monad',
    to: 'NEAR',
    toChain: 'NEAR',
    amount: '100',
    expected: '2',
    recipient: 'mira.near',
    createdAt: Date.now(),
    status: 'PENDING_DEPOSIT',
  } as const
  const ledger = intentsLedger(account)
  await ledger.add(order)
  const payer = vi.fn<Payer>(async () =>
    unsent(new UserError('The network fee has risen.', { code: 'dearer' })),
  )
  render(
    <QueryClientProvider client={new QueryClient()}>
      <IntentsSwapOrder {...{ account, ledger, order, payer }} mostFee={7n} onClose={() => undefined} />
    </QueryClientProvider>,
  )
  await screen.findByText(/The network fee has risen/)
  expect(payer).toHaveBeenCalledOnce()
  await confirmReview('Swap 100 MON')
  await vi.waitFor(() => expect(payer).toHaveBeenCalledTimes(2))
})
