import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { currentToasts } from '#app/ui/toast.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { PayLinkRecord } from '#send/pay/links/payLinkRecords.ts'

import { PayLinkCard } from './PayLinkCard.tsx'

afterEach(cleanup)

// Whoever has the link has its money.
test.each([
  [false, ['https://wallet.example/pay#money'], 'Link copied'],
  [true, [], 'needs your passkey'],
])(
  'with Face ID required: %s, a link is copied only after the check',
  async (biometricSign, copied, says) => {
    const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockReset().mockResolvedValue()
    useSettingsStore.setState({ loaded: true, biometricSign })
    const record = { status: 'open', url: 'https://wallet.example/pay#money', createdAt: 0, expiresAt: 9e9 }
    render(
      <QueryClientProvider client={new QueryClient()}>
        <PayLinkCard
          account={{ evmAddress: '' } as WalletAccount}
          record={record as PayLinkRecord}
          onChanged={() => undefined}
        />
      </QueryClientProvider>,
    )
    fireEvent.click(screen.getByRole('button', { name: 'Copy link' }))
    await vi.waitFor(() => expect(currentToasts().at(-1)?.text).toContain(says))
    expect(writeText.mock.calls.flat()).toEqual(copied)
  },
)
