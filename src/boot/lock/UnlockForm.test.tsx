import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { createPasskeyAccount } from '#keyring/client/passkeys/passkeyAccount.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'

import { fakePasskeys } from '#keyring/testing/fakePasskeys.ts'

import { UnlockForm } from './UnlockForm.tsx'

afterEach(() => {
  cleanup()
  useWalletStore.setState(useWalletStore.getInitialState())
})

test('a wrong password that is sent again and again counts as one guess', async () => {
  const unlock = vi.fn<() => Promise<void>>(async () => {
    useWalletStore.setState({ error: VAULT_AUTH_MESSAGE })
    throw new Error(VAULT_AUTH_MESSAGE)
  })
  useWalletStore.setState({ unlock, status: 'locked' })
  render(<UnlockForm />)
  const type = (value: string) => fireEvent.change(screen.getByLabelText('Password'), { target: { value } })
  const send = async () => {
    fireEvent.click(screen.getByRole('button', { name: 'Unlock' }))
    await waitFor(() => screen.getByRole('button', { name: 'Unlock' }))
    screen.getByText('That password doesn’t open this wallet.')
  }
  type('orbit lemom')
  for (let press = 0; press < 3; press++) await send()
  expect(unlock).toHaveBeenCalledOnce()
  type('orbit lemon')
  await send()
  expect(unlock).toHaveBeenCalledTimes(2)
})

test('a wallet that was made from a passkey asks for no password until the passkey has failed', async () => {
  vi.stubGlobal('PublicKeyCredential', {})
  vi.stubGlobal('isSecureContext', true)
  const { credentials } = fakePasskeys()
  await createPasskeyAccount()
  render(<UnlockForm />)
  await screen.findByRole('button', { name: 'Can’t unlock it?' })
  expect(screen.queryByLabelText('Password')).toBeNull()
  vi.spyOn(credentials, 'get').mockRejectedValue(new Error())
  fireEvent.click(screen.getByRole('button', { name: /^Unlock/ }))
  await screen.findByText('That didn’t open this wallet. Try again.')
  screen.getByLabelText('Password')
})
