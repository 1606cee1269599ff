import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { CLAIM, escrowHolds } from '#send/pay/testing/claimLink.ts'

import { PayClaimView } from './PayClaimView.tsx'

const OWN = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const FRIEND = '0x95B5b9fb70D2b1Dc2A2bFDBCaA2f42a2a5b40400'

afterEach(cleanup)

// A restored wallet has no list of its links: the link itself is all that leads back to the money.
test.each([
  ['one’s own link that has expired is taken back', OWN, -1, 'Take it back'],
  ['one’s own link is claimed while it can be', OWN, 1, /^Claim to/],
  ['somebody else’s link that has expired offers nothing', FRIEND, -1, 'Done'],
])('%s', (_, sender, hoursLeft, offered) => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  const expiresAt = Date.now() / 1000 + hoursLeft * 3600
  render(
    <QueryClientProvider client={escrowHolds({ sender, expiresAt })}>
      <PayClaimView
        account={{ evmAddress: OWN.toLowerCase() } as WalletAccount}
        payload={CLAIM}
        onDone={() => undefined}
      />
    </QueryClientProvider>,
  )
  expect(screen.getAllByRole('button')[0]?.textContent).toMatch(offered)
  // Nobody is told that money came which they have sent.
  expect(screen.getByRole('heading').textContent).toBe(
    sender === OWN ? 'You made this link' : 'Someone sent you money',
  )
})

test('a link from a conversation came from whoever one writes with', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  const expiresAt = Date.now() / 1000 + 3600
  render(
    <QueryClientProvider client={escrowHolds({ sender: FRIEND, expiresAt })}>
      <PayClaimView
        account={{ evmAddress: OWN } as WalletAccount}
        payload={{ ...CLAIM, from: 'Mum' }}
        sender={{ name: '@ana', owner: FRIEND }}
        onDone={() => undefined}
      />
    </QueryClientProvider>,
  )
  expect(screen.getByRole('heading').textContent).toBe('@ana sent you money')
  expect(screen.getByText(/^Until it’s claimed, whoever sent it can take it back/)).toBeTruthy()
})
