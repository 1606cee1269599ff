import 'fake-indexeddb/auto'

import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { createPasskeyAccount } from '#keyring/client/passkeys/passkeyAccount.ts'
import { VAULT_AUTH_MESSAGE } from '#keyring/core/vaultRecord.ts'
import { fakePasskeys } from '#keyring/testing/fakePasskeys.ts'

import { ConfirmIdentity } from './ConfirmIdentity.tsx'

afterEach(cleanup)

test.each([
  ['stands beside the password, which stays a way in', () => 'No passkey today.'],
  ['takes the place of a password that nobody knows', undefined],
])('the passkey that a wallet was made from %s', async (_, passkeyFault) => {
  vi.stubGlobal('PublicKeyCredential', {})
  vi.stubGlobal('isSecureContext', true)
  const { credentials } = fakePasskeys()
  const { password } = await createPasskeyAccount()
  const onOpened = vi.fn<(opened: string) => void>()
  const open = async (typed: string) => {
    if (typed !== password) throw new Error(VAULT_AUTH_MESSAGE)
    return 'the words'
  }
  render(
    <ConfirmIdentity open={open} onOpened={onOpened} {...(passkeyFault && { passkeyFault })}>
      {({ confirm, passkey }) => (
        <>
          <button type="button" disabled={confirm.disabled} onClick={confirm.onClick}>
            Show
          </button>
          {passkey && (
            <button type="button" onClick={passkey.onClick}>
              By passkey
            </button>
          )}
        </>
      )}
    </ConfirmIdentity>,
  )
  const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))
  await vi.waitFor(() =>
    expect(screen.queryAllByLabelText('Wallet password')).toHaveLength(passkeyFault ? 1 : 0),
  )

  const byPasskey = passkeyFault ? 'By passkey' : 'Show'
  vi.spyOn(credentials, 'get').mockRejectedValueOnce(new Error())
  await press(byPasskey)
  await screen.findByText(passkeyFault?.() ?? 'That password doesn’t open this wallet.')
  expect(onOpened).not.toHaveBeenCalled()
  await press(byPasskey)
  await vi.waitFor(() => expect(onOpened).toHaveBeenCalledWith('the words'))
})
