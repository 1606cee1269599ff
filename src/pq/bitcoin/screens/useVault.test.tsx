import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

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
