/*
 * Renders a screen inside a query client and the section's context, filling in whatever part of
 * the section the test leaves out.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render } from '@testing-library/react'
import type { ReactNode } from 'react'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { type Section, SectionContext } from '#social/screens/useSection.ts'

/** Draws a screen of the social section as it stands in the app. Without `writer.address` nobody writes. */
export function renderInSection(screen: ReactNode, section: Partial<Section> = {}) {
  // `section` is spread last and only one level deep, so a test that passes `writer` must give all
  // of its fields.
  const whole: Section = {
    account: { id: 'hd:w1:0', evmAddress: '', cosmosAddresses: {} } as unknown as WalletAccount,
    writer: {
      keyring: {} as Section['writer']['keyring'],
      accountId: 'hd:w1:0',
      persona: 0,
      address: undefined,
    },
    onBuyToken: () => undefined,
    onOpenPersona: () => undefined,
    asked: 0,
    ...section,
  }
  // A new client for each call keeps cached answers out of the next render, and without retries a
  // failed query shows at once.
  return render(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <SectionContext value={whole}>{screen}</SectionContext>
    </QueryClientProvider>,
  )
}
