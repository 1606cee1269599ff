import 'fake-indexeddb/auto'

import { act, cleanup, render, screen, waitFor } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { recordPasskeyBackup } from './passkeyBackupList.ts'
import { StaleBackup } from './StaleBackup.tsx'

const own = { kind: 'hd', walletId: 'w1' } as WalletAccount
const imported = { kind: 'evm' } as unknown as WalletAccount

test('home tells of a copy on Monad that may lack an imported account, until it is brought up to date', async () => {
  onTestFinished(() => {
    cleanup()
    useWalletStore.setState(useWalletStore.getInitialState())
  })
  useWalletStore.setState({ accounts: [own, imported] })
  Object.assign(keyring, { portableDigest: async () => '0x02' })
  const write = (digest: `0x${string}`) =>
    recordPasskeyBackup('0x1', 'passkey', false, { digestSalt: '0x', digest })
  await write('0x01')
  render(<StaleBackup />)
  await screen.findByText('Backup incomplete')
  act(() => useWalletStore.setState({ accounts: [own, own] }))
  expect(screen.queryByText('Backup incomplete')).toBeNull()
  act(() => useWalletStore.setState({ accounts: [own, imported] }))
  await screen.findByText('Backup incomplete')
  await write('0x02')
  await waitFor(() => expect(screen.queryByText('Backup incomplete')).toBeNull())
})
