import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { LINK_TOKENS } from '#send/pay/core/payTokens.ts'

import { PayLinkTab } from './PayLinkTab.tsx'

afterEach(cleanup)

test.each([
  ['MON', { amount: '50', token: 'aUSD' }, 'Amount in MON', ''],
  ['MON', { amount: '50' }, 'Amount in MON', ''],
  ['aUSD', { amount: '50', token: 'MON' }, 'Amount in aUSD', ''],
  ['USDC', { amount: '50', token: 'aUSD' }, 'Amount in USDC', '50'],
  ['MON', { amount: '50', token: 'MON' }, 'Amount in MON', '50'],
])('with only %s, a link for %j begins with “%s: %s”', (held, initial, label, amount) => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  const rows = LINK_TOKENS.filter(({ symbol }) => symbol === held).map((token) => ({
    chainId: 'monad',
    token,
    raw: 100n * 10n ** BigInt(token.decimals),
  }))
  const portfolio = { rows, chainErrors: [] } as unknown as Portfolio
  render(
    <QueryClientProvider client={new QueryClient()}>
      <PayLinkTab
        account={{} as WalletAccount}
        portfolio={portfolio}
        initial={initial}
        onClose={() => undefined}
      />
    </QueryClientProvider>,
  )
  expect(screen.getByLabelText<HTMLInputElement>(label).value).toBe(amount)
})
