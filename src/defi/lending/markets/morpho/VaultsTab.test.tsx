import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import { MORPHO_VAULTS } from '#config/deployment/lending.ts'
import { LendActionContext } from '#defi/lending/markets/screens/useLendAction.ts'

import type { MorphoVaultState } from './morphoReads.ts'
import { VaultsTab } from './VaultsTab.tsx'

test.each([
  ['the vault says that nothing can leave', 0, '400', true],
  ['it isn’t there', 0, '1001', false],
  ['the vault has less', 300, '400', false],
])('a part can be asked for unless it’s known not to leave: %s', (_, maxWithdraw, amount, isPossible) => {
  const [vault] = MORPHO_VAULTS
  if (!vault) throw new Error()
  const state = {
    position: 1_000,
    maxWithdraw,
    maxWithdrawRaw: 0n,
    walletRaw: 0n,
    totalAssets: 1e6,
    apy: 0.05,
  }
  const action = { blocked: false, action: {}, start: () => {}, leave: () => {} }
  render(
    <LendActionContext value={action as never}>
      <VaultsTab states={[{ ...vault, ...state } as MorphoVaultState]} vaults={[vault]} onAdd={() => {}} />
    </LendActionContext>,
  )
  fireEvent.click(screen.getByRole('button', { name: new RegExp(vault.name) }))
  const field = screen.getByRole('textbox', { name: /^Withdraw/ })
  fireEvent.change(field, { target: { value: amount } })
  expect(screen.getByRole('button', { name: 'Withdraw' }).hasAttribute('disabled')).toBe(!isPossible)
})
