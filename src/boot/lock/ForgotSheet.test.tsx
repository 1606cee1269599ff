import 'fake-indexeddb/auto'

import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'
import { kvStore } from '#lib/kvStore.ts'

import { ForgotSheet } from './ForgotSheet.tsx'

afterEach(cleanup)

test('whoever keeps passwords here hears that they go with the wallet', async () => {
  const open = () => render(<ForgotSheet title="" hasPasskey={false} onClose={() => undefined} />)
  const { unmount } = open()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(screen.queryByText(/^Your Kovra passwords/)).toBeNull()
  unmount()
  await kvStore.set(appKeys.kovraProfile, '{}')
  open()
  await screen.findByText(/^Your Kovra passwords leave this device too/)
})
