import 'fake-indexeddb/auto'

import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { Panels } from '#app/navigation/usePanels.ts'
import { sessionHooks } from '#app/session/sessionHooks.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { loadPeerHandles, savePeerHandle } from '#send/ramps/cashOut/peerHandles.ts'

import { useServices } from './useServices.ts'

test('the rooms forget a removed account, and only that one', async () => {
  await savePeerHandle('0xa', 'venmo', 'mira')
  await savePeerHandle('0xb', 'venmo', 'sam')
  renderHook(() => useServices(undefined, undefined, {} as Panels, 'home'))
  await sessionHooks.accountRemoved.run(60_000, { id: 'a', evmAddress: '0xa' } as WalletAccount)
  expect([await loadPeerHandles('0xa'), await loadPeerHandles('0xb')]).toEqual([{}, { venmo: 'sam' }])
})
