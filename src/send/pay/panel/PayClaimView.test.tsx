import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { AUSD } from '#send/pay/core/payTokens.ts'
import { claimKeyOf } from '#send/pay/links/escrow.ts'

import { PayClaimView } from './PayClaimView.tsx'

const OWN = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const FRIEND = '0x95B5b9fb70D2b1Dc2A2bFDBCaA2f42a2a5b40400'
const PAYLOAD = {
  v: 1,
  kind: 'claim',
  secret: `0x${'11'.repeat(32)}`,
  token: AUSD.address,
  symbol: 'aUSD',
  decimals: 6,
  amount: '5',
  expiresAt: 0,
} as const

afterEach(cleanup)

// A restored wallet has no list of its links: the link itself is all that leads back to the money.
test.each([
  ['one’s own link that has expired is taken back', OWN, -1, 'Take it back'],
  ['one’s own link is claimed while it can be', OWN, 1, /^Claim to/],
  ['somebody else’s link that has expired offers nothing', FRIEND, -1, 'Done'],
])('%s', (_, sender, hoursLeft, offered) => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  const client = new QueryClient()
  const expiresAt = Date.now() / 1000 + hoursLeft * 3600
  const link = { token: AUSD.address, sender, amount: 5n, status: 'open', expiresAt, isKnownCoin: true }
  client.setQueryData(['pay-link', claimKeyOf(PAYLOAD.secret)], link)
  render(
    <QueryClientProvider client={client}>
      <PayClaimView
        account={{ evmAddress: OWN.toLowerCase() } as WalletAccount}
        payload={PAYLOAD}
        onDone={() => undefined}
      />
    </QueryClientProvider>,
  )
  expect(screen.getAllByRole('button')[0]?.textContent).toMatch(offered)
})
