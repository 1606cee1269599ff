import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import type { PayPrefill } from '#send/pay/core/payPrefill.ts'
import { LINK_TOKENS } from '#send/pay/core/payTokens.ts'

import { PayLinkTab } from './PayLinkTab.tsx'

afterEach(cleanup)

function draw(held: Record<string, bigint>, initial: PayPrefill): void {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  const rows = LINK_TOKENS.flatMap((token) => {
    const raw = held[token.symbol]
    return raw ? { chainId: 'monad', token, raw } : []
  })
  const wmon = { address: '0x1', symbol: 'WMON', decimals: 18 }
  const other = { chainId: 'monad', token: wmon, raw: 100n * 10n ** 18n, ui: 100, usd: 100 }
  const portfolio = { rows: [...rows, other], chainErrors: [] } as unknown as Portfolio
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
}

test.each([
  ['MON', { amount: '50', token: 'aUSD' }, 'Amount in MON', ''],
  ['MON', { amount: '50' }, 'Amount in MON', ''],
  ['aUSD', { amount: '50', token: 'MON' }, 'Amount in aUSD', ''],
  ['USDC', { amount: '50', token: 'aUSD' }, 'Amount in USDC', '50'],
  ['MON', { amount: '50', token: 'MON' }, 'Amount in MON', '50'],
])('with only %s, a link for %j begins with “%s: %s”', (held, initial, label, amount) => {
  draw({ [held]: 100n * 10n ** 18n }, initial)
  expect(screen.getByLabelText<HTMLInputElement>(label).value).toBe(amount)
})

test.each([
  ['USDC', 'Get 5 aUSD for 5.06 WMON'],
  ['aUSD', 'Get 4.93 aUSD for 4.989 WMON'],
])('with 7 cents of %s, a link for $5 offers “%s”: no link holds two coins', (held, words) => {
  draw({ [held]: 70_000n }, { amount: '5', token: held })
  expect(screen.getByRole('button', { name: /^Get/ }).textContent).toBe(words)
})
