import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'

import { PendingSpends } from './PendingSpends.tsx'
import type { Vault } from './useVault.ts'
import type { VaultSpending } from './useVaultSpend.ts'

test.each([
  ['that a node has just taken is on its way, before a scan shows it', true, 'On its way'],
  ['that no scan shows isn’t', undefined, 'The network hasn’t seen it'],
])('a payment %s', (_, isTaken, status) => {
  const key = { keyId: 'k', state: 'sending', level: 'fast2', address: 'bc1qvault', spendTxid: '11', isTaken }
  render(
    <PendingSpends
      vault={{ network: 'mainnet' } as Vault}
      view={{ keys: [key], history: [] } as unknown as PqbtcVaultView}
      spending={{ flow: { now: { at: 'writing' } } } as VaultSpending}
      problem={undefined}
    />,
  )
  expect(screen.getByText(status)).toBeTruthy()
})
