import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

import { PhraseRevealPage } from './PhraseRevealPage.tsx'

const account = (id: string, walletId: string, kind: WalletAccount['kind'] = 'hd') =>
  ({ id, walletId, kind, walletName: `Wallet ${walletId}`, name: `Account ${id}` }) as WalletAccount
const accounts = [account('a', '1'), account('b', '2'), account('c', 'key', 'imported-evm')]

afterEach(() => {
  cleanup()
  useWalletStore.setState(useWalletStore.getInitialState())
})

test.each([
  ['of the selected account', 1, '2'],
  ['of the first wallet when the selected account has none', 2, '1'],
])('asks for the phrase %s, and names its wallet', async (_which, at, walletId) => {
  const revealMnemonic = vi.fn<(password: string, walletId?: string) => Promise<string[]>>()
  revealMnemonic.mockRejectedValueOnce(new Error(VAULT_AUTH_MESSAGE)).mockResolvedValue(['zoo', 'zebra'])
  useWalletStore.setState({ accounts, account: accounts[at] ?? null, revealMnemonic })
  render(<PhraseRevealPage />)
  screen.getByText(new RegExp(`Wallet ${walletId} on any device`))
  expect(screen.queryAllByText(/Account c came from a private key/)).toHaveLength(at === 2 ? 1 : 0)

  fireEvent.change(screen.getByLabelText('Wallet password'), { target: { value: 'pw' } })
  fireEvent.click(screen.getByText('Show the words'))
  await screen.findByText('That password doesn’t open this wallet.')
  fireEvent.click(screen.getByText('Show the words'))
  await screen.findByText(`The phrase of Wallet ${walletId}`)
  expect(revealMnemonic).toHaveBeenLastCalledWith('pw', walletId)
  expect(document.body.textContent).not.toContain('zebra')
})
