import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { parseEther } from 'viem'
import { expect, test } from 'vitest'

import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { balanceOf, vaultWorld } from '#orders/autopilot/testing/vaultWorld.ts'
import { vaultPortfolio } from '#orders/autopilot/vault/vaultPortfolio.ts'

import { AgentVaultCard } from './AgentVaultCard.tsx'

const { world, armedVault } = vaultWorld(['riskyTokens'])

test('a sweep brings home what this device has never seen the vault buy', async () => {
  const { owner, vault, main } = await armedVault('20')
  await world().fund('monad', vault, '7', 'COMET')
  const { agentVaultAddress, agentSessionAddress, signVaultEvmTransaction } = owner.keyring
  Object.assign(keyring, { agentVaultAddress, agentSessionAddress, signVaultEvmTransaction })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <AgentVaultCard
        account={owner.account as WalletAccount}
        portfolio={await vaultPortfolio(main)}
        hidden={false}
      />
    </QueryClientProvider>,
  )
  await screen.findByText(/^COMET/)
  fireEvent.click(screen.getByText('Manage the vault'))
  fireEvent.click(await screen.findByRole('button', { name: 'Sweep back' }))
  await waitFor(async () => expect(await balanceOf(main, 'COMET')).toBe(parseEther('7')))
})
