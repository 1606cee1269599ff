import 'fake-indexeddb/auto'
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { pause } from '#lib/pause.ts'
import { recordPasskeyBackup } from '#security/passkeys/passkeyBackupList.ts'
import type { SimpleBridge } from '#simple/bridge.ts'

import { Notes } from './Notes.tsx'

afterEach(cleanup)

const token = { symbol: 'USDC', address: '0x1', decimals: 6 }
const bridge = {
  account: { evmAddress: '0x1' },
  has: () => true,
  canPropose: () => true,
  portfolio: {
    rows: [{ chainId: 'monad', chainName: 'Monad', token, raw: 5_000_000_000n, usd: 5000 }],
    totalUsd: 5000,
    chainErrors: [],
  },
} as unknown as SimpleBridge

const show = (hidden = false) =>
  render(
    <QueryClientProvider client={new QueryClient()}>
      <Notes bridge={bridge} quiet={false} hidden={hidden} go={() => undefined} />
    </QueryClientProvider>,
  )

test.each([
  [false, 1],
  [true, 0],
])('with amounts hidden: %s, advice about them names %i', async (hidden, named) => {
  show(hidden)
  await screen.findByText('Your dollars could earn')
  expect(screen.queryAllByText(/\$5,000/)).toHaveLength(named)
})

test.each([
  ['holds everything', '0xab', 0],
  ['is older than the wallet', '0xcd', 1],
])('where a copy on Monad %s, the browser’s memory is spoken of or not', async (_, now, told) => {
  Object.assign(keyring, { portableDigest: () => Promise.resolve(now) })
  useWalletStore.setState({ booted: true, durableStorage: false })
  await recordPasskeyBackup('0x1', 'id', false, { digestSalt: '0x', digest: '0xab' })
  show()
  await screen.findByText('Your dollars could earn')
  await pause(50)
  await waitFor(() => expect(screen.queryAllByText(/may clear the wallet/)).toHaveLength(told))
})
