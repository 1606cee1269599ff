import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'

import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import { intentTokensQuery } from '#intents/fetchIntentTokens.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { transferCoin } from '#pq/transfer/testing/transferCoin.ts'

import { useTransferPanel } from './useTransferPanel.ts'

test('a Bitcoin vault whose scan has failed is scanned again by itself', async () => {
  keepStoreInMemory()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(console, 'warn').mockImplementation(() => undefined) // the other vaults can't be read here
  let isDown = true
  vi.stubGlobal('fetch', async (url: string) =>
    isDown || !url.includes('/bitcoin') ? new Response('', { status: 400 }) : Response.json([]),
  )
  const status: PqbtcVaultHandle['status'] = async (network, level, from, count) =>
    Array.from({ length: count }, (_, at) => {
      const id = `${level}-${from + at}`
      return { network, level, index: from + at, keyId: id, address: id, scriptPubKey: id, bits: 72 }
    })
  const handle = { status, highWater: async () => -1 } as unknown as PqbtcVaultHandle
  vi.spyOn(keyring, 'pqbtc').mockReturnValue(handle)
  const client = new QueryClient()
  client.setQueryData(intentTokensQuery.queryKey, [
    transferCoin('solana', 'SOL', 'solana', 9),
    transferCoin('bitcoin', 'BTC', 'bitcoin', 8),
  ])

  const { result } = renderHook(
    () => useTransferPanel({ id: 'mine', kind: 'hd', cosmosAddresses: {} } as WalletAccount),
    {
      wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
    },
  )
  act(() => result.current.change({ fromId: 'solana', toId: 'bitcoin' }))
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(result.current.form.destination?.block).toBe('unreachable')
  isDown = false
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  expect(result.current.form.destination?.block).toBeNull()
})
