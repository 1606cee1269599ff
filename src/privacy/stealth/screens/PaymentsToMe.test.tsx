import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { syncStealth } from '#privacy/stealth/syncStealth.ts'

import { PaymentsToMe } from './PaymentsToMe.tsx'

vi.mock('#privacy/stealth/syncStealth.ts', () => ({ syncStealth: vi.fn() }))
vi.mock('#privacy/stealth/scanStore.ts', () => ({ unreadableBlocks: async () => 0 }))
vi.mock('#privacy/stealth/stealthBalances.ts', () => ({ stealthBalances: async () => [] }))

afterEach(cleanup)

const NONE = 'No private payments yet.'

test('only a search that came to its end says that nothing arrived', async () => {
  const searched = vi.mocked(syncStealth)
  searched.mockRejectedValueOnce(new Error('no node'))
  render(<PaymentsToMe account={{ id: 'hd:w1:0' } as WalletAccount} onFund={() => undefined} />)
  await screen.findByText(/The search failed/)
  expect(screen.queryByText(NONE)).toBeNull()

  searched.mockImplementationOnce(async (_, onProgress) => {
    onProgress?.(3, 9)
    return []
  })
  fireEvent.click(screen.getByText('Try again'))
  await screen.findByText(/3 of 9\. The next search/)
  expect(screen.queryByText(NONE)).toBeNull()

  searched.mockImplementationOnce(async (_, onProgress) => {
    onProgress?.(9, 9)
    return []
  })
  fireEvent.click(screen.getByText('Look for payments'))
  await screen.findByText(NONE)
})
