import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { IntentsOrder } from '#intents/core/intentsOrder.ts'
import { intentsLedger } from '#intents/intentsLedger.ts'
import type { Deposit } from '#intents/payIntentsDeposit.ts'
import type { Payer } from '#intents/walletPayer.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { useOrderPayment } from './useOrderPayment.ts'

afterEach(() => void vi.unstubAllGlobals())

const account = { id: 'a', evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F' } as WalletAccount
const token = { address: 'native', symbol: 'ETH', decimals: 18 }
const row = { chainId: 'ethereum', chainName: 'Ethereum', token, raw: 0n, ui: 0, usd: null }
const GWEI = 10n ** 9n
const NODE: Readonly<Record<string, unknown>> = {
  eth_estimateGas: '0x5208',
  eth_maxPriorityFeePerGas: '0x0',
  eth_getBlockByNumber: { number: '0x1', baseFeePerGas: `0x${(100n * GWEI).toString(16)}`, transactions: [] },
}

test('after a fee that had risen, the order shows the new one, and the next press pays no more', async () => {
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const asked = JSON.parse(body) as { id: number; method: string } | { id: number; method: string }[]
    const answer = ({ id, method }: { id: number; method: string }) => ({
      jsonrpc: '2.0',
      id,
      result: NODE[method],
    })
    return Response.json(Array.isArray(asked) ? asked.map(answer) : answer(asked))
  })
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
  const payer: Payer = Object.assign(pay, { row })
  const queries = new QueryClient()
  const { result } = renderHook(
    () => useOrderPayment({ account, ledger, order, payer, atOnce: true, mostFee: 7n }),
    { wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider> },
  )
  const most = 2n * 21_000n * 120n * GWEI
  await waitFor(() => expect(result.current.fee?.most).toBe(most))
  act(() => result.current.pay())
  await waitFor(() => expect(bounds).toEqual([7n, most]))
})
