import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { type Panels, PanelsContext } from '#app/navigation/usePanels.ts'
import { activeChain } from '#chains/activeChain.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { PqOverview } from './PqOverview.tsx'
import type { PqHolder } from './PqTokenField.tsx'

const ADDRESS = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

/** An account without ETH, of a wallet that has some on a network. */
function show(held: string, isMissingTokens = false) {
  const chain = activeChain('ethereum')
  const coin = { chainId: 'ethereum', address: 'native', ...chain.gasToken }
  const view = {
    account: {} as WalletAccount,
    chain,
    coin,
    tokens: [],
    isMissingTokens,
  } as unknown as PqHolder
  const row = { chainId: held, token: { ...coin, chainId: held }, ui: 1, raw: 1n, usd: null }
  const open = vi.fn<(...opened: unknown[]) => void>()
  const words = { title: '', address: '', addressNote: '', tokens: '', payerNote: '' }
  render(
    <PanelsContext value={{ open, has: () => true, close: () => undefined } as Panels}>
      <PqOverview
        view={view}
        portfolio={{ rows: [row], settlementUsd: {} } as unknown as Portfolio}
        words={words}
        holds={{ address: ADDRESS, raw: 0n, payerRaw: 0n, payerNeed: 7n, hotKey: undefined }}
        ways={[]}
        onTask={() => undefined}
        onClose={() => undefined}
      />
    </PanelsContext>,
  )
  return open
}

test.each([
  ['ethereum', 'send', { initialTo: ADDRESS, keepRaw: 7n }],
  ['monad', 'receive', { initialChain: 'ethereum' }],
])('with a coin on %s only, adding ETH opens "%s"', (held, panel, args) => {
  const open = show(held)
  screen.getByRole('button', { name: 'Add ETH from your main account' }).click()
  expect(open).toHaveBeenCalledWith(panel, expect.objectContaining(args))
})

test('an account whose tokens didn’t load isn’t called empty', () => {
  show('ethereum', true)
  expect(screen.getByRole('alert').textContent).toContain('didn’t load')
  expect(screen.getByRole('button', { name: 'Send' })).toBeDefined()
})
