import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { createPasskeyAccount } from '#keyring/client/passkeys/passkeyAccount.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'
import { fakePasskeys } from '#keyring/testing/fakePasskeys.ts'

import { ExtUnlockScreen } from './ExtUnlockScreen.tsx'

afterEach(() => {
  cleanup()
  useWalletStore.setState(useWalletStore.getInitialState())
})

test('a request opens with the wallet’s passkey, and a wrong password that is sent again is one guess', async () => {
  fakePasskeys()
  const { password } = await createPasskeyAccount()
  const unlock = vi.fn<(typed: string, isTyped?: boolean) => Promise<void>>(async (typed) => {
    if (typed === password) return
    useWalletStore.setState({ error: VAULT_AUTH_MESSAGE })
    throw new Error(VAULT_AUTH_MESSAGE)
  })
  useWalletStore.setState({ unlock, status: 'locked' })
  render(<ExtUnlockScreen origin="https://site.test" onReject={() => undefined} />)
  const send = () => fireEvent.click(screen.getByRole('button', { name: 'Unlock' }))
  fireEvent.change(screen.getByLabelText('Password'), { target: { value: 'orbit lemom' } })
  send()
  await screen.findByText('That isn’t the password. Try again.')
  send()
  fireEvent.click(await screen.findByRole('button', { name: 'Use your passkey' }))
  await waitFor(() => expect(unlock.mock.calls).toEqual([['orbit lemom'], [password, false]]))
})
