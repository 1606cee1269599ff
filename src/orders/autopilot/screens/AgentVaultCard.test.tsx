/*
 * Renders the card against a simulated vault world and follows two actions through to their
 * effect: a sweep to the main account's balance, and the autopilot switch to the settings store.
 * Both tests go through showControls, which prepares the keyring and opens the controls.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { parseEther } from 'viem'
import { expect, test } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { balanceOf, vaultWorld } from '#orders/autopilot/testing/vaultWorld.ts'
import { vaultPortfolio } from '#orders/autopilot/vault/vaultPortfolio.ts'

import { AgentVaultCard } from './AgentVaultCard.tsx'

const { world, newVault, armedVault } = vaultWorld(['riskyTokens'])

async function showControls({ owner, main }: Awaited<ReturnType<typeof newVault>>) {
  // The components read the keyring module directly, so this owner's vault methods are copied onto
  // it. That has to happen before the render, because the address query starts on mount.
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
  fireEvent.click(await screen.findByText('Manage the vault'))
}

test('a sweep brings home what this device has never seen the vault buy', async () => {
  const armed = await armedVault('20')
  const { vault, main } = armed
  // The tokens are put at the vault address without a buy, so the sweep can learn of them only
  // from the holdings it reads.
  await world().fund('monad', vault, '7', 'COMET')
  await showControls(armed)
  await screen.findByText(/^COMET/)
  fireEvent.click(await screen.findByRole('button', { name: 'Sweep back' }))
  await waitFor(async () => expect(await balanceOf(main, 'COMET')).toBe(parseEther('7')))
})

test('what another device has revoked can be switched off here', async () => {
  useSettingsStore.setState(({ agent }) => ({ agent: { ...agent, autopilot: true } }))
  // This vault is new and never armed. The switch shows only because the setting was turned on
  // first, and it disappears once the setting is off.
  await showControls(await newVault())
  fireEvent.click(screen.getByRole('switch', { name: 'Trade without a tap' }))
  await waitFor(() => expect(screen.queryByRole('switch')).toBeNull())
  expect(useSettingsStore.getState().agent.autopilot).toBe(false)
})
