import 'fake-indexeddb/auto'

import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'

import { keyring } from '#keyring/client/keyring.ts'

import { recordPasskeyBackup } from './passkeyBackupList.ts'
import { StaleBackup } from './StaleBackup.tsx'

test('home tells of a copy on Monad that lacks an account, until it is brought up to date', async () => {
  onTestFinished(cleanup)
  Object.assign(keyring, { portableDigest: async () => '0x02' })
  const write = (digest: `0x${string}`) =>
    recordPasskeyBackup('0x1', 'passkey', false, { digestSalt: '0x', digest })
  await write('0x01')
  render(<StaleBackup />)
  await screen.findByText('Your backup doesn’t hold all of the wallet')
  await write('0x02')
  await waitFor(() => expect(screen.queryByText(/^Your backup/)).toBeNull())
})
