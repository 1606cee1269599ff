import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { PqbtcVaultHandle } from '#keyring/client/pqbtcVaultHandle.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { useVault } from './useVault.ts'

// Neither the key ring nor a service ever answers.
class SilentWorker extends EventTarget {
  postMessage = () => undefined
  terminate = () => undefined
}
beforeEach(() => {
  vi.stubGlobal('Worker', SilentWorker)
  vi.stubGlobal('fetch', () => new Promise(() => {}))
})
afterEach(() => void vi.unstubAllGlobals())

test.each([
  ['from before a reload', () => performance.timeOrigin - 60_000, true],
  ['of this visit', () => Date.now(), false],
])('while the vault is scanned, a view %s counts as old: %s', (_, at, isOld) => {
  const client = new QueryClient()
  const scannedAt = at() / 1000
  client.setQueryData(['pqbtc', 'mine', 'mainnet'], { scannedAt, keys: [] })
  const { result } = renderHook(() => useVault({ id: 'mine' } as WalletAccount, 'mainnet'), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  expect(result.current).toMatchObject({ isOld, isScanning: true })
})

test.each([
  // Twenty unused keys end a level, or four; eight are asked about at once.
  ['an earlier visit looks for what another device has done', () => performance.timeOrigin - 60_000, 24],
  ['this visit is quick', () => Date.now(), 8],
])('the scan after a view of %s', async (_, at, keysOfLevel) => {
  keepStoreInMemory()
  const asked = new Set<string>()
  vi.stubGlobal('fetch', async (url: string) => {
    const [, address] = /address\/([^/]+)/.exec(url) ?? []
    if (address) asked.add(address)
    return Response.json([])
  })
  const status: PqbtcVaultHandle['status'] = async (network, level, from, count) =>
    Array.from({ length: count }, (__, place) => {
      const id = `${level}-${from + place}`
      return { network, level, index: from + place, keyId: id, address: id, scriptPubKey: id, bits: 72 }
    })
  const handle = { status, highWater: async () => -1 } as unknown as PqbtcVaultHandle
  vi.spyOn(keyring, 'pqbtc').mockReturnValue(handle)
  const client = new QueryClient()
  client.setQueryData(['pqbtc', 'mine', 'mainnet'], { scannedAt: at() / 1000, keys: [] })
  const { result } = renderHook(() => useVault({ id: 'mine' } as WalletAccount, 'mainnet'), {
    wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
  })
  await waitFor(() => expect(result.current.isScanning).toBe(false))
  expect(asked.size).toBe(4 * keysOfLevel)
})
