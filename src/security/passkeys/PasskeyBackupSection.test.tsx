/*
 * Walks through the section as somebody whose passkey is gone: a removal fails, which opens the
 * way to another backup, and then the old entry is taken off the local list. The key ring's digest
 * and the network are stubbed, while the list is the real one on a fake IndexedDB.
 */
import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { PasskeyBackupSection } from './PasskeyBackupSection.tsx'
import { listPasskeyBackups, recordPasskeyBackup } from './passkeyBackupList.ts'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  useWalletStore.setState(useWalletStore.getInitialState())
})

test('whoever no longer has the passkey of a backup can make another one, and take the old one off the list', async () => {
  // The section renders nothing where passkeys aren't supported, so the browser has to look
  // capable first.
  vi.stubGlobal('PublicKeyCredential', {})
  vi.stubGlobal('isSecureContext', true)
  const fetch = vi.fn<() => Promise<Response>>(async () =>
    Response.json({ jsonrpc: '2.0', id: 1, result: '0x60' }),
  )
  vi.stubGlobal('fetch', fetch)
  Object.assign(keyring, { portableDigest: async () => '0x01' })
  const account = { id: 'hd:0', evmAddress: `0x${'11'.repeat(20)}` } as WalletAccount
  useWalletStore.setState({ status: 'unlocked', accounts: [account], account })
  // The digest equals the one stubbed above, so the recorded content matches the wallet's.
  await recordPasskeyBackup('0x1', 'gone', false, { digestSalt: '0x', digest: '0x01' })
  render(<PasskeyBackupSection />)

  fireEvent.click(await screen.findByText('Remove'))
  // There is a backup, the wallet wasn't opened by passkey and nothing has failed yet, so no
  // further one is offered.
  expect(screen.queryByText('Add this device')).toBeNull()
  // No passkey answers here.
  fireEvent.click(screen.getByText('Remove the backup'))
  fireEvent.click(await screen.findByText('Add this device'))
  screen.getByLabelText('Wallet password')
  screen.getByText(/This makes a new passkey/)

  fireEvent.click(screen.getByText('Remove'))
  fireEvent.click(screen.getByText('Its passkey is gone'))
  screen.getByText(/The backup stays on Monad/)
  // The list doesn't wait for a node.
  fetch.mockReturnValue(new Promise(() => undefined))
  fireEvent.click(screen.getByText('Take it off the list'))
  await screen.findByText(/It’s off the list/)
  expect(screen.queryByText('Everything is in it')).toBeNull()
  // The screen alone could mislead: this reads the stored list itself.
  expect(await listPasskeyBackups()).toEqual([])
})
