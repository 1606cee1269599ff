import 'fake-indexeddb/auto'

import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { newPendingRecord } from '#chains/evm/sentTransaction.ts'
import { forgetAccount, recordSent } from '#chains/evm/sentLedger.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { PendingStrip } from './PendingStrip.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

const FROM = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

async function send(chainId: string, hash: Hex): Promise<void> {
  const fees = { maxFeePerGas: 1n, maxPriorityFeePerGas: 1n }
  const record = newPendingRecord({
    chainId,
    evmChainId: 7,
    accountId: 'strip',
    accountKind: 'hd',
    passkeyAccount: false,
    from: FROM,
    tx: { type: 'eip1559', nonce: 1, to: FROM, gas: 21_000n, ...fees },
    hash,
    at: Date.now(),
    symbol: chainId.toUpperCase(),
    amountUi: 1,
    recipient: FROM,
    usdAtSend: null,
  })
  if (record) await recordSent(record)
}

test('a payment on a network that was taken away isn’t looked for without end', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  await send('monad', '0x01')
  await send('custom-7', '0x02')
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PendingStrip account={{ evmAddress: FROM } as unknown as WalletAccount} portfolio={undefined} />
    </QueryClientProvider>,
  )
  await screen.findByText('1 MONAD')
  expect(screen.queryByText('1 CUSTOM-7')).toBeNull()
  await forgetAccount('strip')
})
