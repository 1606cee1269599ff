import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { confirmReview } from '#app/ui/testing/confirmReview.ts'
import { addAttempt, recordSent } from '#chains/evm/sentLedger.ts'
import { newPendingRecord } from '#chains/evm/sentTransaction.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { ReplaceSheet } from './ReplaceSheet.tsx'

const FROM = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const ACCOUNT = { id: 'mine', evmAddress: FROM } as WalletAccount
const GWEI = 1_000_000_000n

const ANSWERS: Record<string, unknown> = {
  eth_getTransactionCount: '0x0',
  eth_gasPrice: '0x3b9aca00',
  eth_getBalance: '0xde0b6b3a7640000',
  eth_estimateGas: '0x5208',
}

test('a speed-up that another tab was ahead of can be looked at anew', async () => {
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const answer = ({ id, method }: { id: number; method: string }) => ({
      jsonrpc: '2.0',
      id,
      result: ANSWERS[method] ?? null,
    })
    const asked = JSON.parse(body) as Parameters<typeof answer>[0]
    return Response.json(Array.isArray(asked) ? asked.map(answer) : answer(asked))
  })
  useWalletStore.setState({ accounts: [ACCOUNT] })
  onTestFinished(() => useWalletStore.setState({ accounts: [] }))
  const record = newPendingRecord({
    chainId: 'base',
    evmChainId: 8453,
    passkeyAccount: false,
    accountId: ACCOUNT.id,
    accountKind: 'hd',
    from: FROM,
    tx: { to: `0x${'1'.repeat(40)}`, nonce: 0, gas: 21_000n, gasPrice: GWEI },
    hash: `0x${'a'.repeat(64)}`,
    at: Date.now(),
  })
  if (!record) throw new Error('It lacks something.')
  await recordSent(record)

  render(
    <QueryClientProvider client={new QueryClient()}>
      <ReplaceSheet record={record} kind="speedup" portfolio={undefined} onClose={() => undefined} />
    </QueryClientProvider>,
  )
  fireEvent.click(await screen.findByRole('checkbox', { name: 'I agree to this fee.' }))
  await addAttempt(record.id, {
    hash: `0x${'b'.repeat(64)}`,
    kind: 'speedup',
    at: Date.now(),
    gas: '21000',
    fees: { type: 'legacy', gasPrice: String(10n * GWEI) },
  })
  await confirmReview('Speed it up')
  fireEvent.click(await screen.findByRole('button', { name: 'Try again' }))
  // 21,000 gas at 10 gwei are what it costs now.
  expect(await screen.findByText(/^0\.00021 ETH/)).toBeDefined()
})
