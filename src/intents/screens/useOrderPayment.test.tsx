import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { IntentsOrder } from '#intents/core/intentsOrder.ts'
import { intentsLedger } from '#intents/intentsLedger.ts'
import type { Deposit, Payer } from '#intents/payIntentsDeposit.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { useOrderPayment } from './useOrderPayment.ts'

const account = { id: 'a', evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F' } as WalletAccount

test('after a fee that had risen, the order shows the new one, and the next press pays no more', async () => {
  const order: IntentsOrder = {
    depositAddress: '0x8ba1f109551bD432803012645Ac136ddd64DBA72',
    from: 'ETH',
    fromChain: 'Ethereum',
    to: 'BTC',
    toChain: 'Bitcoin',
    amount: '1',
    expected: '0.03',
    recipient: 'bc1',
    createdAt: Date.now(),
    status: 'PENDING_DEPOSIT',
  }
  const ledger = intentsLedger(account)
  await ledger.add(order)
  const bounds: unknown[] = []
  const pay = async ({ mostFee }: Deposit) => {
    bounds.push(mostFee)
    return unsent(new UserError('The network fee has risen', { code: 'dearer' }))
  }
  const most = 900n
  const payer: Payer = Object.assign(pay, { feeOf: async () => ({ chainId: 'ethereum', about: 450n, most }) })
  const queries = new QueryClient()
  const { result } = renderHook(
    () => useOrderPayment({ account, ledger, order, payer, atOnce: true, mostFee: 7n }),
    { wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider> },
  )
  await waitFor(() => expect(result.current.fee?.most).toBe(most))
  act(() => result.current.pay())
  await waitFor(() => expect(bounds).toEqual([7n, most]))
})
