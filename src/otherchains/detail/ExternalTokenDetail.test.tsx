import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'

import { ExternalTokenDetail } from './ExternalTokenDetail.tsx'

test.each([
  ['NIGHT', 'Midnight', 'ZELVAR can’t send this NIGHT yet.'],
  ['LTC', 'Litecoin', 'Receive some LTC first, then you can send it.'],
])('whether %s could leave again is said before any arrives', (symbol, name, said) => {
  vi.stubGlobal('fetch', async () => new Response('', { status: 503 }))
  const nothing = () => undefined
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ExternalTokenDetail
        row={{ symbol, name, amount: 0, usd: 0 } as ExternalHolding}
        account={{ cosmosAddresses: {} } as WalletAccount}
        onClose={nothing}
        onSend={nothing}
      />
    </QueryClientProvider>,
  )
  expect(screen.getByText(said)).toBeTruthy()
})
